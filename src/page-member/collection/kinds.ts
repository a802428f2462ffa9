import type { CollectionKind } from './collection.dto'

/** What kind of thing a favourite is, each with the colour of its icon. */
export const kindColors = {
  html: 'blue',
  text: 'green',
  video: 'orange',
  image: 'cyan',
  album: 'pink',
  location: 'limegreen',
  audio: 'mauve',
  transfer: 'red',
  redpacket: 'red',
} satisfies Record<CollectionKind, string>

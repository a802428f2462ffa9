import type { CollectionKind } from './collection.dto'

/** The colour of the icon for each type of favourite. */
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

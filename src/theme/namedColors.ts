/** The theme's colours by name. */
export const ColorList: Record<string, string> = {
  red: '#e54d42',
  orange: '#f37b1d',
  yellow: '#fbbd08',
  olive: '#8dc63f',
  green: '#39b54a',
  cyan: '#1cbbb4',
  blue: '#0081ff',
  purple: '#6739b6',
  mauve: '#9c26b0',
  pink: '#e03997',
  brown: '#a5673f',
  grey: '#8799a3',
  gray: '#f0f0f0',
  black: '#333333',
  dazzledark: '#2a2833',
  white: '#ffffff',
  limegreen: '#05c160',
}

/** Colours of tags and icons by position: the first item has the first colour. */
export const Colors = [
  'limegreen',
  'mauve',
  'pink',
  'olive',
  'green',
  'cyan',
  'blue',
  'red',
  'orange',
  'yellow',
  'purple',
  'brown',
  'grey',
  'gray',
  'black',
  'dazzledark',
  'white',
]

/** The two ends of the gradients by name. */
export const gradients: Record<string, [string, string]> = {
  red: ['#f5515f', '#e8387f'],
  orange: ['#ff9a3c', '#f2622e'],
  green: ['#35b85a', '#86c73e'],
  purple: ['#8e3fc0', '#5a3fc4'],
  pink: ['#e2489b', '#7a46c9'],
  blue: ['#1479f5', '#1cbbd0'],
}

/** A colour of `ColorList` as "5 193 96", for `rgb(… / 12%)`. A brightness below 1 darkens it. Older phones can't mix colours in CSS. */
export function channels(color: string, brightness = 1): string {
  return [1, 3, 5].map(at => Math.round(Number.parseInt(color.slice(at, at + 2), 16) * brightness)).join(' ')
}

/** The CSS variables that colour a `Tag`. */
export const tagColors = (color: string) => ({ '--tag-rgb': channels(color), '--tag-text': `rgb(${channels(color, 0.55)})` })

/** Background colours that need dark text. */
export const lightColors: ReadonlySet<string> = new Set(['white', 'yellow', 'olive', 'gray'])

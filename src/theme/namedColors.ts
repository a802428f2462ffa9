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

/** Background colours that need dark text. */
export const lightColors: ReadonlySet<string> = new Set(['white', 'yellow', 'olive', 'gray'])

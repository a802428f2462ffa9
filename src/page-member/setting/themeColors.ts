export interface NamedColor {
  value: string
  name: string
}

const named = (colors: Record<string, string>): NamedColor[] => Object.entries(colors).map(([value, name]) => ({ value, name }))

export const accents = named({
  red: '红色',
  orange: '橘橙',
  yellow: '明黄',
  olive: '橄榄',
  green: '绿色',
  cyan: '天青',
  blue: '海蓝',
  purple: '紫色',
  mauve: '姹紫',
  pink: '粉桃',
  brown: '棕褐',
  black: '墨黑',
  dazzledark: '酷黑',
  limegreen: '柠檬绿',
})

/** Background colours of title bars. The values are CSS classes. */
export const BgColorList = named({
  'bg-red': '嫣红',
  'bg-orange': '橘橙',
  'bg-yellow': '明黄',
  'bg-olive': '橄榄',
  'bg-green': '绿色',
  'bg-cyan': '天青',
  'bg-blue': '海蓝',
  'bg-purple': '紫色',
  'bg-mauve': '姹紫',
  'bg-pink': '粉桃',
  'bg-brown': '棕褐',
  'bg-grey': '玄灰',
  'bg-gray': '草灰',
  'bg-black': '墨黑',
  'bg-dazzledark': '酷黑',
  'bg-white': '雅白',
  'bg-limegreen': '柠檬绿',
  'bg-gradual-red': '渐变魅红',
  'bg-gradual-orange': '渐变鎏金',
  'bg-gradual-green': '渐变翠柳',
  'bg-gradual-blue': '渐变靛青',
  'bg-gradual-purple': '渐变惑紫',
  'bg-gradual-pink': '渐变霞彩',
})

/** Text colours of group names in the conversation list. The first entry is the default colour. */
export const GroupNameColorList = named({
  '': '跟随默认（黑色）',
  '#000000': '纯黑',
  '#333333': '墨黑',
  '#e54d42': '红色',
  '#f37b1d': '橘橙',
  '#fbbd08': '明黄',
  '#8dc63f': '橄榄',
  '#39b54a': '绿色',
  '#05c160': '柠檬绿',
  '#1cbbb4': '天青',
  '#0081ff': '海蓝',
  '#6739b6': '紫色',
  '#9c26b0': '姹紫',
  '#e03997': '粉桃',
  '#a5673f': '棕褐',
  '#8799a3': '玄灰',
})

/** The name of a colour; empty if it isn't in the list. */
export const colorName = (colors: NamedColor[], value?: string) => colors.find(color => color.value === value)?.name ?? ''

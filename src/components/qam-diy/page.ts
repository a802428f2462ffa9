import type { CSSProperties } from 'vue'
import type { DiyConfigs, DiyEntry, Setting } from './record'

/** What most blocks have: an outer box with an inner one. */
export interface BoxParams {
  outBackgroundColor?: string
  paddingOutTB?: Setting
  paddingOutLR?: Setting
  inBackgroundColor?: string
  paddingInTB?: Setting
  paddingInLR?: Setting
  borderRadius?: Setting
}

/** Of blocks that may have a heading. */
export interface HeadedParams extends BoxParams {
  titleState?: boolean | number
  text1?: string
  /** at the right, with the link `url` */
  text2?: string
  textColor?: string
  textColor2?: string
  url?: string
  /** of the entries' titles */
  stateColor?: string
}

export interface NavParams extends BoxParams {
  /** 3, 4 or 5 */
  row_num?: Setting
  /** rows on a page */
  page_row?: Setting
  /** more than a page holds are on further ones */
  slide?: boolean | number
  /** of the icons */
  btnBorderRadius?: Setting
  textColor?: string
}

/** What every block is given; it declares its own settings: `defineProps<BlockProps<{ height?: Setting }>>()`. */
export interface BlockProps<Params = object> {
  params: Params
  data?: DiyEntry[]
  configs?: DiyConfigs
  /** 1 for the goods at the end of the page, which grow */
  isMore?: number
}

/** What blocks tell the renderer. */
export interface BlockEvents {
  /** somebody tapped this link */
  jumpToUrl: [link?: string]
  /** a search bar lies over the top of the page */
  showTop: []
}

/** A length for a style. */
export const units = (length?: Setting) => `calc(${Number(length) || 0} * var(--unit))`

export function padding(topAndBottom?: Setting, leftAndRight?: Setting): CSSProperties {
  return { padding: `${units(topAndBottom)} ${units(leftAndRight)}` }
}

/*
 * The settings of each type of block, which an administrator edits. Lengths are in design units, times in milliseconds.
 * Lengths that aren't set are 0, colours that aren't set are inherited.
 */

/** Most blocks have an outer box with an inner one. */
export interface BoxParams {
  outBackgroundColor?: string
  paddingOutTB?: number
  paddingOutLR?: number
  inBackgroundColor?: string
  paddingInTB?: number
  paddingInLR?: number
  borderRadius?: number
}

/** Blocks that may have a heading. */
export interface HeadedParams extends BoxParams {
  titleState?: boolean
  text1?: string
  /** at the right, with the link `url` */
  text2?: string
  textColor?: string
  textColor2?: string
  url?: string
  /** colour of the titles of the entries */
  stateColor?: string
}

export interface BannerParams {
  /** the block is empty unless this is 1 */
  type?: number
  height?: number
  interval?: number
  paddingTB?: number
  paddingLR?: number
  backgroundColor?: string
  borderRadius?: number
}

export interface BlankParams {
  height?: number
  backgroundColor?: string
}

export interface GoodsParams extends BoxParams {
  /** ids of the goods that the administrator has chosen */
  goodsId?: string
  titleColor?: string
  textColor?: string
  lineColor?: string
}

export interface GuideParams {
  /** 1 for a solid line, 2 for a dashed, 3 for a dotted one */
  type?: number
  height?: number
  guideColor?: string
  backgroundColor?: string
  paddingTB?: number
  paddingLR?: number
}

export interface ImgwindowParams {
  /** the layout, 1 to 8 */
  type?: number
}

export interface ListnavParams extends HeadedParams {
  /** 1: rows, 2: a grid */
  type?: number
}

export interface NavParams extends BoxParams {
  /** 3, 4 or 5 */
  row_num?: number
  /** number of rows on a page */
  page_row?: number
  /** further icons are on pages of their own */
  slide?: boolean
  /** of the icons */
  btnBorderRadius?: number
  textColor?: string
}

export interface NoticeParams extends BoxParams {
  /** 1: `left_text` precedes the news, otherwise the picture `img` */
  left_notice?: number
  left_text?: string
  img?: string
  textColor?: string
}

export interface SearchParams extends BoxParams {
  /** "fixed" stays at the top of the screen, "absolute" at the top of the page; anything else is placed among the blocks */
  position?: string
  text?: string
  /** 2 centres the text */
  alignMode?: number
  textColor?: string
}

export interface TitleParams extends BoxParams {
  /** 1: between lines, 2: at the left, with a link at the right, 3: alone, 4: between small squares */
  type?: number
  text1?: string
  text2?: string
  textColor?: string
  textColor2?: string
  /** font size, from 1 for the largest to 4 */
  fonttype?: number
  /** of the link at the right */
  url?: string
}

/** The elements are placed over a picture, by their distances from its top and left. */
export interface UserParams {
  img?: string
  /** 1: the default picture has another file name */
  type?: number
  avatarPaddingT?: number
  avatarPaddingL?: number
  nickNameColor?: string
  nickNamePaddingT?: number
  nickNamePaddingL?: number
  phoneState?: boolean
  phoneColor?: string
  phonePaddingT?: number
  phonePaddingL?: number
  updateState?: boolean
  updateColor?: string
  updatePaddingT?: number
  updatePaddingL?: number
  moneyState?: boolean
  moneyColor?: string
}

export type DiyParams =
  | BannerParams | BlankParams | GoodsParams | GuideParams | HeadedParams | ImgwindowParams | ListnavParams | NavParams
  | NoticeParams | SearchParams | TitleParams | UserParams

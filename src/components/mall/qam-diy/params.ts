/*
 * What an administrator sets for each kind of block. Lengths are in design units, times in milliseconds; what isn't set
 * takes no room and has no colour of its own.
 */

/** What most blocks have: an outer box with an inner one. */
export interface BoxParams {
  outBackgroundColor?: string
  paddingOutTB?: number
  paddingOutLR?: number
  inBackgroundColor?: string
  paddingInTB?: number
  paddingInLR?: number
  borderRadius?: number
}

/** Of blocks that may have a heading. */
export interface HeadedParams extends BoxParams {
  titleState?: boolean
  text1?: string
  /** at the right, with the link `url` */
  text2?: string
  textColor?: string
  textColor2?: string
  url?: string
  /** of the entries' titles */
  stateColor?: string
}

export interface BannerParams {
  /** 1, or nothing is drawn */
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
  /** which goods the administrator has chosen */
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
  /** rows on a page */
  page_row?: number
  /** more than a page holds are on further ones */
  slide?: boolean
  /** of the icons */
  btnBorderRadius?: number
  textColor?: string
}

export interface NoticeParams extends BoxParams {
  /** 1: `left_text` stands before the news, otherwise the picture `img` */
  left_notice?: number
  left_text?: string
  img?: string
  textColor?: string
}

export interface SearchParams extends BoxParams {
  /** "fixed" stays at the top of the screen, "absolute" at that of the page; anything else stands among the blocks */
  position?: string
  text?: string
  /** 2 for the middle */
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
  /** 1 for the largest to 4 */
  fonttype?: number
  /** of the link at the right */
  url?: string
}

/** Whatever lies on the picture has its distance from the top and the left. */
export interface UserParams {
  img?: string
  /** 1: the mall's own picture has another name */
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

import type { DiyParams } from './params'

/** An entry of a block: a picture, a title and a link. */
export interface DiyEntry {
  img?: string
  title?: string
  /** a page of the web mall, a web address, or a route of the app behind "im:" */
  url?: string
  /** the entry carries a tag with the text `lable_name` */
  lable?: boolean
  lable_name?: string
}

export interface DiyItem {
  /** which block, see `blocks` */
  type: string
  params: DiyParams
  data?: DiyEntry[]
}

/** The member's record in the web mall; `uid` is 0 for a visitor. */
export interface DiyMember {
  uid: number
  avatar_http: string
  nickname: string
  realname: string
  mobile: string
  /** points */
  credit1: string
  /** balance */
  credit2: string
}

/** The counters of badges, see counters.ts. Counters of orders are named after the `toTab` parameter of the order list. */
export type DiyCounters = Record<string, number>

export interface DiyColors {
  mainColor?: string
  auxiliaryColor?: string
  textColor?: string
}

/** The settings that all blocks of a page share. */
export interface DiyConfigs {
  globalStyle?: { data?: DiyColors }
  /** the web mall's entry, with a query of its own */
  siteUrl?: string
  /** if absent, blocks request it from the server */
  member?: DiyMember
  total?: DiyCounters
  /** false hides the links to that part of the web mall */
  plugin?: { isCommission?: boolean, isPurchase?: boolean, isStore?: boolean }
  isSeller?: boolean
}

/** A page that an administrator has composed of blocks. */
export interface DiyPage {
  title: string
  configs: DiyConfigs
  pagediy: {
    /** 0 if the page doesn't exist */
    id: number
    items: DiyItem[]
    page_data?: {
      params?: {
        /** 1 for black, anything else for white */
        titleTextColor?: number
        /** of the title bar */
        backgroundColor?: string
        bodyBgColor?: string
      }
    }
  }
}

/** Reply of "mall/diy.user". */
export interface DiyUserReply {
  pagediy: { id: number }
  member: DiyMember
  total: DiyCounters
}

export interface DiyGoods {
  name: string
  description?: string
  avatar_http: string
  realPayPrice: string
  /** the regular price, shown crossed out */
  marketprice: string
  jumpUrl?: string
}

/** Reply of "mall/diy.goods". */
export interface DiyGoodsPage {
  /** number of goods; 0 when nothing is on sale */
  total: number
  page: number
  lastPage: number
  list: DiyGoods[]
}

/** A length in design units, a time or a choice; administrators' settings come as numbers or as texts. */
export type Setting = number | string

/** Anything that a block leads to or shows in a row. */
export interface DiyEntry {
  img?: string
  title?: string
  /** a page of the web mall, a web address, or a route of the app behind "im:" */
  url?: string
  /** the entry carries a tag with the text `lable_name` */
  lable?: boolean | number
  lable_name?: string
}

export interface DiyItem {
  /** which block, see `blocks` */
  type: string
  params: object
  data?: DiyEntry[]
}

/** The member as the web mall knows them; somebody is signed in there when `uid` is above 0. */
export interface DiyMember {
  uid: Setting
  avatar_http: string
  nickname: string
  realname: string
  mobile: string
  /** points */
  credit1: Setting
  /** balance */
  credit2: Setting
}

/** What badges count; those of orders are named after the `toTab` of the order list they stand for. */
export type DiyCounters = Partial<Record<
  | 'coupon' | 'goodsBrowse' | 'goodsLike' | 'marketLike' | 'goods' | 'goodsCate' | 'order'
  | 'order_0' | 'order_1_2_3' | 'order_4' | 'order_5' | 'order_8',
  Setting
>>

export interface DiyColors {
  mainColor?: string
  auxiliaryColor?: string
  textColor?: string
}

/** What the blocks of a page have in common. */
export interface DiyConfigs {
  globalStyle?: { data?: DiyColors }
  /** the web mall's entry, with a query of its own */
  siteUrl?: string
  /** absent: blocks ask the server */
  member?: DiyMember
  total?: DiyCounters
  /** 0 hides the links to that part of the web mall */
  plugin?: { isCommission?: Setting, isPurchase?: Setting, isStore?: Setting }
  /** 1 for a seller */
  isSeller?: Setting
}

/** A page that an administrator has composed of blocks. */
export interface DiyPage {
  title: string
  configs: DiyConfigs
  pagediy: {
    /** 0: there is no such page */
    id: number
    items: DiyItem[]
    page_data?: {
      params?: {
        /** 1 for black, anything else for white */
        titleTextColor?: Setting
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
  realPayPrice: Setting
  /** crossed out */
  marketprice: Setting
  jumpUrl?: string
}

/** Reply of "mall/diy.goods". */
export interface DiyGoodsPage {
  /** 0 when nothing is on sale */
  total: number
  page: number
  lastPage: number
  list: DiyGoods[]
}

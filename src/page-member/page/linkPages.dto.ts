/** One of a member's own links. */
export interface LinkPage {
  id: number
  name: string
  /** a web address or a phone number, as the member wrote it */
  url: string
  /** the stored path of the picture, empty for none */
  pic: string
  /** its address */
  picture: string
  /** an icon's class, for a link without a picture */
  icon: string
  /** the larger the earlier */
  displayorder: number
  /** 1 shows it as a menu in conversations with a shop */
  ismenu: number
  /** 0 while it is under review */
  status: number
  /** what a tap opens */
  pageUrl: string
}

export interface LinkPages {
  title: string
  pages: LinkPage[]
  isMerchant: boolean
}

export type LinkForm = Pick<LinkPage, 'name' | 'url' | 'pic' | 'icon' | 'displayorder' | 'ismenu'>

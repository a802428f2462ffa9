/** One of a member's own links. */
export interface LinkPage {
  id: number
  name: string
  /** a web address or a phone number, as the member wrote it */
  url: string
  /** the stored path of the picture, empty for none */
  pic: string
  /** address of the picture */
  picture: string
  /** class of an icon, for a link without a picture */
  icon: string
  /** higher values come first */
  displayorder: number
  /** 1 shows it as a menu in conversations with a shop */
  ismenu: number
  /** 0 while under review */
  status: number
  /** opened by a tap */
  pageUrl: string
}

export interface LinkPages {
  title: string
  pages: LinkPage[]
  isMerchant: boolean
}

export type LinkForm = Pick<LinkPage, 'name' | 'url' | 'pic' | 'icon' | 'displayorder' | 'ismenu'>

import type { MerchantOpening } from '../mall.dto'

export interface MerchantRecord {
  /** 0 when the member has no shop */
  id: number
  name: string
  summary: string
  logo: string
  /** the picture behind the head */
  cover: string
  address: string
  tel: string
  latitude: number
  longitude: number
  /** 1 once the application has been approved */
  status: number
}

export interface MerchantTool {
  /** an icon's class */
  icon: string
  title: string
  pageUrl: string
}

/** Reply of "mall/console". */
export interface MerchantConsoleReply {
  title: string
  merchant: MerchantRecord
  opening: MerchantOpening
  overview: { views: number, orders: number, goods: number }
  /** link to the management of orders and goods */
  managerUrl: string
  urls: MerchantTool[]
  joinUrl: string
  shareinfo: { title: string, url: string, desc: string, cover: string }
}

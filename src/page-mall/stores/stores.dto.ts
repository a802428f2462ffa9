import type { MerchantOpening } from '../mall.dto'

export interface MerchantCategory {
  id: number
  name: string
  subCates: { id: number, name: string }[]
}

/** A shop in the list. */
export interface MerchantCard {
  /** what a tap opens */
  url: string
  logo: string
  name: string
  opening: MerchantOpening
  /** in words; empty when nobody knows */
  distance: string
  summary: string
  address: string
}

/** Reply of "mall/store". */
export interface MerchantListReply {
  title: string
  headImg: string
  categorys: MerchantCategory[]
  tags: string[]
  merchants: MerchantCard[]
  page: number
  /** where shops apply; empty while nobody may */
  joinUrl: string
  /** the member's orders in the mall */
  orderUrl: string
  /** the member's own shop, 0 for none */
  merchId: number
}

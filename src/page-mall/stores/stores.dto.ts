import type { MerchantOpening } from '../mall.dto'

export interface MerchantCategory {
  id: number
  name: string
  subCates: { id: number, name: string }[]
}

/** A shop in the list. */
export interface MerchantCard {
  /** opened by a tap */
  url: string
  logo: string
  name: string
  opening: MerchantOpening
  /** as a text; empty when unknown */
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
  /** link to the application for a shop; empty when applications are closed */
  joinUrl: string
  /** link to the member's orders in the mall */
  orderUrl: string
  /** id of the member's own shop, 0 for none */
  merchId: number
}

import type { Moment } from '@/components/moments/moment/moment.dto'

interface MerchantGoods {
  toUrl: string
  avatar_http: string
  name: string
  description?: string
  /** yuan */
  marketprice: string
  realPayPrice: string
}

/** A shop, as its card shows it. */
export interface MerchantCard {
  id: number
  name: string
  summary: string
  logo: string
  /** the picture behind the head */
  cover: string
  tel: string
  address: string
  latitude: number
  longitude: number
  /** in words, may be empty */
  distance: string
  hours: { opening: boolean, hours: string }
  /** the shop's chat group; an `id` of 0 hides it */
  group: { id: number, name: string, members: number, pic: string, avatars: string[], summary: string }
  /** the shop's own menu; a `style` of 0 hides it */
  menus: { style: number, title: string, list: { icon: string, name: string, pageUrl: string }[] }
  moments: { title: string, list: Moment[] }
  goods: { title: string, shopUrl: string, list: MerchantGoods[] }
}

import type { Moment } from '@/components/moment/record'

export interface MerchantGoods {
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

/** With everything that a server may leave out. */
export function completedMerchant(given: Partial<MerchantCard> & Pick<MerchantCard, 'id'>): MerchantCard {
  return {
    name: '',
    summary: '',
    logo: '',
    cover: '',
    tel: '',
    address: '',
    latitude: 0,
    longitude: 0,
    distance: '',
    ...given,
    hours: { opening: false, hours: '', ...given.hours },
    group: { id: 0, name: '', members: 0, pic: '', avatars: [], summary: '', ...given.group },
    menus: { style: 0, title: '', list: [], ...given.menus },
    moments: { title: '最新动态', list: [], ...given.moments },
    goods: { title: '商品推荐', shopUrl: '', list: [], ...given.goods },
  }
}

/*
 * Completes a shop's data so that its card can read nested fields without checks.
 */
import type { MerchantCard } from './merchant.dto'

/** Adds defaults for the fields that a server may omit. */
export function withMerchantDefaults(given: Partial<MerchantCard> & Pick<MerchantCard, 'id'>): MerchantCard {
  // Flat defaults precede `given`, so given values win. The nested objects follow it and are
  // merged one level deep: `hours` with just `opening` keeps its default text.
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

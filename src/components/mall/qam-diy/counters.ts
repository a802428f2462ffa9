import type { DiyCounters } from './qamDiy.dto'

/** The counter behind the badge of each link. */
const countedLinks: [prefix: string, counter: string][] = [
  ['my/coupon', 'coupon'],
  ['goods/history', 'goodsBrowse'],
  ['goods/like', 'goodsLike'],
  ['market/like', 'marketLike'],
  ['seller/goodsList', 'goods'],
  ['seller/goodsCate', 'goodsCate'],
  ['seller/orderList', 'order'],
]

/** The badge of a link; 0 for none. */
export function linkCount(total: DiyCounters, url = ''): number {
  const [, counter] = countedLinks.find(([prefix]) => url.startsWith(prefix)) ?? []
  return counter ? total[counter] ?? 0 : 0
}

/** The number of orders in the state that a link leads to. */
export function orderCount(total: DiyCounters, url = ''): number {
  return total[`order_${getUrlParams(url)}`] ?? 0
}

/** The same for orders that members have paid for. Returned goods have a page and a counter of their own. */
export function shopOrderCount(total: DiyCounters, url = ''): number {
  return url.startsWith('after/order') ? total.order_8 ?? 0 : orderCount(total, url)
}

/** Returns a parameter of the query without decoding it. */
function getUrlParams(url: string, name = 'toTab'): string {
  const pairs = (url.split('?')[1] ?? '').split('&').map(pair => pair.split('='))
  return pairs.findLast(([key]) => key === name)?.[1] ?? ''
}

import type { DiyCounters } from './qamDiy.dto'

/** What the badge of a link counts. */
const countedLinks: [prefix: string, counter: string][] = [
  ['my/coupon', 'coupon'],
  ['goods/history', 'goodsBrowse'],
  ['goods/like', 'goodsLike'],
  ['market/like', 'marketLike'],
  ['seller/goodsList', 'goods'],
  ['seller/goodsCate', 'goodsCate'],
  ['seller/orderList', 'order'],
]

/** 0 for no badge. */
export function linkCount(total: DiyCounters, url = ''): number {
  const [, counter] = countedLinks.find(([prefix]) => url.startsWith(prefix)) ?? []
  return counter ? total[counter] ?? 0 : 0
}

/** Of the orders that a link leads to: those in the state that it names. */
export function orderCount(total: DiyCounters, url = ''): number {
  return total[`order_${getUrlParams(url)}`] ?? 0
}

/** Orders that members have paid for; what they send back has a page of its own. */
export function shopOrderCount(total: DiyCounters, url = ''): number {
  return url.startsWith('after/order') ? total.order_8 ?? 0 : orderCount(total, url)
}

/** As it stands in the address. */
function getUrlParams(url: string, name = 'toTab'): string {
  const pairs = (url.split('?')[1] ?? '').split('&').map(pair => pair.split('='))
  return pairs.findLast(([key]) => key === name)?.[1] ?? ''
}

import type { MerchantOpening } from '../../src/page-mall/mall.dto'
import { distance } from '../base/coordinates'
import { merchantCategories } from '../data/merchantCategories'
import type { Merchant } from '../data/merchants'
import { openMerchants } from '../data/merchants'
import { positions } from '../data/nearby'
import { mallSite } from '../data/samples/mallPages'
import { distanceText } from '../discovery/nearby'
import type { Call } from '../routing'
import { text, whole } from '../routing'

/** km, sorts shops without a position last */
const FARTHEST = 40_000

/** Links to a page of the external web mall, which handles goods, orders and applications of shops. */
export const mallLink = (page: string) => `${mallSite}&jumpUrl=${encodeURIComponent(page)}`

/** Whether a shop is open. Hours are written like "08:00-21:30" or "18:00-02:00". */
export function openingOf({ hours }: Pick<Merchant, 'hours'>, now = new Date()): MerchantOpening {
  const clock = now.toTimeString().slice(0, 5)
  const [from = '', until = ''] = hours.split('-')
  const opening = from < until ? from <= clock && clock < until : until !== '' && (from <= clock || clock < until)
  return { opening, hours }
}

/**
 * Returns a function for the distance in km from the member's stored position to a shop; undefined if either position
 * is unknown.
 */
export function distanceFrom({ data, member }: Pick<Call, 'data' | 'member'>) {
  const here = member && data.find(positions, { uid: member.uid })
  return ({ latitude, longitude }: Merchant) => here && latitude && longitude ? distance(here, { lat: latitude, lng: longitude }) : undefined
}

export const kmText = (km?: number) => km === undefined ? '' : distanceText(km)

function inCategory(tid: number) {
  const cates = [tid, ...merchantCategories.find(({ id }) => id === tid)?.subCates.map(({ id }) => id) ?? []]
  return ({ cate }: Merchant) => !tid || cates.includes(cate)
}

interface Found {
  shop: Merchant
  km?: number
}

/** Other orders than these keep the default one. */
const sortOrders: Partial<Record<string, (one: Found, other: Found) => number>> = {
  distance: (one, other) => (one.km ?? FARTHEST) - (other.km ?? FARTHEST),
  star: (one, other) => other.shop.stars - one.shop.stars,
}

/** The shops that match a request, in the requested order. */
export function merchantsFor(call: Call) {
  const { data, params } = call
  const keyword = text(params.keyword).trim().toLowerCase()
  const tag = text(params.tag)
  const isWanted = inCategory(whole(params.tid))
  const kmTo = distanceFrom(call)
  return openMerchants(data)
    .filter(shop => isWanted(shop) && (!tag || shop.tags.includes(tag)))
    .filter(({ name, summary, address, tags }) => [name, summary, address, ...tags].some(words => words.toLowerCase().includes(keyword)))
    .map(shop => ({ shop, km: kmTo(shop) }))
    .sort(sortOrders[text(params.order)] ?? (() => 0))
}

import type { MerchantOpening } from '../../src/page-mall/mall.dto'
import type { Merchant } from '../data/merchants'
import type { Call } from '../routing'
import { distance } from '../base/distance'
import { mallSite } from '../data/samples/mallPages'
import { merchantCategories } from '../data/merchantCategories'
import { openMerchants } from '../data/merchants'
import { positions } from '../data/nearby'
import { distanceText } from '../discovery/nearby'
import { text, whole } from '../routing'

/** km, once around the earth */
const FARTHEST = 40_000

/** A page of the web mall, which looks after goods, orders and who opens a shop. */
export const mallLink = (page: string) => `${mallSite}&jumpUrl=${encodeURIComponent(page)}`

/** Hours such as "08:00-21:30" or "18:00-02:00". */
export function openingOf({ hours }: Pick<Merchant, 'hours'>, now = new Date()): MerchantOpening {
  const clock = now.toTimeString().slice(0, 5)
  const [from = '', until = ''] = hours.split('-')
  const opening = from < until ? from <= clock && clock < until : until !== '' && (from <= clock || clock < until)
  return { opening, hours }
}

/** How far shops are from where the member last was found; nothing when either place is unknown. */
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

/** Shops without a place come last. */
const sortOrders: Partial<Record<string, (one: Found, other: Found) => number>> = {
  distance: (one, other) => (one.km ?? FARTHEST) - (other.km ?? FARTHEST),
  star: (one, other) => other.shop.stars - one.shop.stars,
}

/** The shops that a call looks for, in the order that it wants. */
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

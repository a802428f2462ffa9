/** The maximum number of items in the feed. */
export const DAILY_SURPRISE_MESSAGE_LIMIT = 50
/** The maximum number of adverts in the feed of a mini program. */
export const MINI_PROGRAM_WATERFALL_LIMIT = 3

interface FeedItem {
  id?: number | string | null
  /** "waterfall" for an advert between the others */
  type: string
}

interface Limits {
  totalLimit?: unknown
  /** for adverts alone */
  waterfallLimit?: unknown
}

const limitOf = (value: unknown) => Math.max(0, Number(value) || 0)

/** Removes the oldest items: first the surplus adverts, then any items above the total limit. */
export function retainDailySurpriseMessages<Item extends FeedItem>(given: readonly Item[], { totalLimit, waterfallLimit }: Limits = {}) {
  const all = Array.isArray(given) ? given as readonly Item[] : []
  const adverts = all.filter(({ type }) => type === 'waterfall')
  const surplus = new Set(adverts.slice(0, Math.max(0, adverts.length - limitOf(waterfallLimit ?? Number.MAX_VALUE))))
  const rest = all.filter(item => !surplus.has(item))
  const oldest = rest.splice(0, Math.max(0, rest.length - limitOf(totalLimit ?? DAILY_SURPRISE_MESSAGE_LIMIT)))
  const ids = [...surplus, ...oldest].flatMap(({ id }) => id ?? [])
  return { items: rest, removedIds: [...new Set(ids)] }
}

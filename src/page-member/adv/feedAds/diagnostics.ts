import type { NormalizedAdError } from './errors'

type Failure = Partial<Pick<NormalizedAdError, 'category' | 'errCode'>>
type ItemId = number | string

/** The same for each failure of one kind with one advert unit. */
export const waterfallDiagnosticFingerprint = (unitId?: string | null, { category, errCode }: Failure = {}) =>
  JSON.stringify([String(unitId ?? '').trim(), category ?? 'unknown', String(errCode ?? null)])

/** Tells which failures of adverts are new, so that each is logged once. */
export function createWaterfallDiagnosticRegistry() {
  const seen = new Set<string>()
  const byItem = new Map<string, Set<string>>()

  return {
    record(itemId: ItemId, unitId: string | null | undefined, error: Failure) {
      const fingerprint = waterfallDiagnosticFingerprint(unitId, error)
      const first = !seen.has(fingerprint)
      seen.add(fingerprint)
      byItem.set(String(itemId), (byItem.get(String(itemId)) ?? new Set()).add(fingerprint))
      return { fingerprint, first }
    },
    /** The items have gone; what was seen of them stays known. */
    release(itemIds: readonly ItemId[]) {
      if (Array.isArray(itemIds))
        itemIds.forEach(id => byItem.delete(String(id)))
    },
    reset() {
      seen.clear()
      byItem.clear()
    },
    snapshot: () => ({ fingerprints: [...seen].sort(), itemIds: [...byItem.keys()].sort() }),
  }
}

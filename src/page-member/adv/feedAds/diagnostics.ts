import type { NormalizedAdError } from './errors'

type Failure = Partial<Pick<NormalizedAdError, 'category' | 'errCode'>>
type ItemId = number | string

/** Identifies a kind of failure of one advert unit. */
export const waterfallDiagnosticFingerprint = (unitId?: string | null, { category, errCode }: Failure = {}) =>
  JSON.stringify([String(unitId ?? '').trim(), category ?? 'unknown', String(errCode ?? null)])

/** Remembers the failures of adverts, so that each one is logged only once. */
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
    /** Forgets items that left the feed. Their failures stay known. */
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

/** At most `max` calls within so many minutes. */
export interface Limit {
  max: number
  minutes: number
}

const MAX_KEYS = 10_000

/** Counts calls by key, each over a window that starts with its first call. */
export class RateLimiter {
  private readonly counts = new Map<string, { count: number, until: number }>()

  /** Counts one more call for the key and returns whether it is still within the limit. */
  allow(key: string, { max, minutes }: Limit): boolean {
    const known = this.counts.get(key)
    if (known && known.until > Date.now())
      return ++known.count <= max
    if (this.counts.size > MAX_KEYS)
      this.removeExpired()
    this.counts.set(key, { count: 1, until: Date.now() + minutes * 60_000 })
    return true
  }

  private removeExpired() {
    for (const [key, { until }] of this.counts) {
      if (until <= Date.now())
        this.counts.delete(key)
    }
  }
}

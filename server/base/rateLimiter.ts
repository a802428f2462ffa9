/** How often something may be done within so many minutes. */
export interface Limit {
  most: number
  minutes: number
}

const MOST_KEPT = 10_000

/** Counts how often something was done, per key. */
export class RateLimiter {
  private readonly counts = new Map<string, { count: number, until: number }>()

  /** Counts one more call for the key and returns whether it is still within the limit. */
  allow(key: string, { most, minutes }: Limit): boolean {
    const known = this.counts.get(key)
    if (known && known.until > Date.now())
      return ++known.count <= most
    if (this.counts.size > MOST_KEPT)
      this.forget()
    this.counts.set(key, { count: 1, until: Date.now() + minutes * 60_000 })
    return true
  }

  private forget() {
    for (const [key, { until }] of this.counts) {
      if (until <= Date.now())
        this.counts.delete(key)
    }
  }
}

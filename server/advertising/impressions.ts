import type { Call } from '../routing'

const HOUR = 3_600_000

/** What is paid for showing by showing, each by itself: a card in lists, and an advert. */
type Product = 'exposure' | 'advert'

/** Whose cards were seen by whom within this hour. Whoever looks again uses up nothing that was paid for. */
export class Impressions {
  private hour = 0
  private seen = new Set<string>()

  /** Those of the members whose cards the caller sees for the first time. */
  record({ member, address }: Pick<Call, 'member' | 'address'>, product: Product, uids: number[]): number[] {
    const hour = Math.floor(Date.now() / HOUR)
    if (hour !== this.hour)
      this.seen = new Set()
    this.hour = hour
    const keyOf = (uid: number) => `${product} ${member?.uid ?? address} ${uid}`
    const fresh = uids.filter(uid => !this.seen.has(keyOf(uid)))
    fresh.forEach(uid => this.seen.add(keyOf(uid)))
    return fresh
  }
}

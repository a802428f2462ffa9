import type { Call } from '../routing'

const HOUR = 3_600_000

/** What is sold by impressions: a member's card in lists, and an advert. They are counted separately. */
type Product = 'exposure' | 'advert'

/**
 * Remembers who has seen which cards within the current hour, so that a viewer uses up only one paid impression of a
 * card.
 */
export class Impressions {
  private hour = 0
  private seen = new Set<string>()

  /** Records that the caller sees these members' cards. Returns the uids whose impressions count. */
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

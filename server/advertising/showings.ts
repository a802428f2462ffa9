import type { Call } from '../routing'

const HOUR = 3_600_000

/** Whose cards were seen by whom within this hour. Whoever looks again uses up nothing that was paid for. */
export class Showings {
  private hour = 0
  private seen = new Set<string>()

  /** Those of the members whose cards the caller sees for the first time. */
  fresh({ member, address }: Pick<Call, 'member' | 'address'>, uids: number[]): number[] {
    const hour = Math.floor(Date.now() / HOUR)
    if (hour !== this.hour)
      this.seen = new Set()
    this.hour = hour
    const fresh = uids.filter(uid => !this.seen.has(`${member?.uid ?? address} ${uid}`))
    fresh.forEach(uid => this.seen.add(`${member?.uid ?? address} ${uid}`))
    return fresh
  }
}

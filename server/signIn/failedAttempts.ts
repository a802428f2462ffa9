import { Refusal } from '../routing'

/** milliseconds */
const LIFETIME = 60 * 60_000
const MAX_WAIT = 60_000
/** Wrong attempts before a wait. Many people may share one address, such as those of an office. */
const MAX_FREE_ATTEMPTS = { account: 5, address: 100 }

/** Slows down guessing of passwords and codes: after a few wrong attempts each further one doubles the wait. */
export class FailedAttempts {
  /** by account and by IP address, the latest last */
  private readonly attempts = new Map<string, { count: number, at: number }>()

  /**
   * Throws during a wait. An attempt counts as wrong until the returned function is called, so that parallel attempts
   * count too.
   */
  begin(account: string, address: string): () => void {
    const wait = Math.max(this.waitFor(account, MAX_FREE_ATTEMPTS.account), this.waitFor(address, MAX_FREE_ATTEMPTS.address))
    if (wait > 0)
      throw new Refusal(`尝试次数过多，请${Math.ceil(wait / 1000)}秒后再试`)
    this.count(account)
    this.count(address)
    return () => {
      this.attempts.delete(account)
      const others = this.attempts.get(address)
      if (others)
        others.count--
    }
  }

  private waitFor(name: string, free: number): number {
    const guesses = this.attempts.get(name)
    return guesses && guesses.count >= free ? guesses.at + Math.min(MAX_WAIT, 1000 * 2 ** (guesses.count - free)) - Date.now() : 0
  }

  private count(name: string) {
    if (!name)
      return
    const count = (this.attempts.get(name)?.count ?? 0) + 1
    this.attempts.delete(name)
    this.attempts.set(name, { count, at: Date.now() })
    for (const [old, { at }] of this.attempts) {
      if (at > Date.now() - LIFETIME)
        return
      this.attempts.delete(old)
    }
  }
}

import { Refusal } from '../routing'

const LIFETIME = 60 * 60_000
const MAX_WAIT = 60_000
/** Wrong guesses without a wait. Behind one address there may be a whole office. */
const MAX_FREE_ATTEMPTS = { account: 5, address: 100 }

/** Who guesses passwords and codes has to wait after a few wrong ones, each time twice as long. */
export class FailedAttempts {
  /** by what is guessed at and by where the guesses come from, the latest last */
  private readonly attempts = new Map<string, { count: number, at: number }>()

  /** Many may be made at once, so a guess counts as wrong until the returned function is called. */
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

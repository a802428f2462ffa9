import { Refusal } from '../routing'

const FORGOTTEN_MILLISECONDS = 60 * 60_000
const LONGEST_WAIT = 60_000
/** Wrong guesses without a wait. Behind one address there may be a whole office. */
const FREE = { account: 5, address: 100 }

/** Who guesses passwords and codes has to wait after a few wrong ones, each time twice as long. */
export class Guesses {
  /** by what is guessed at and by where the guesses come from, the latest last */
  private readonly wrong = new Map<string, { count: number, at: number }>()

  /** Many may be made at once, so a guess counts as wrong until the returned function is called. */
  begin(account: string, address: string): () => void {
    const wait = Math.max(this.waitFor(account, FREE.account), this.waitFor(address, FREE.address))
    if (wait > 0)
      throw new Refusal(`尝试次数过多，请${Math.ceil(wait / 1000)}秒后再试`)
    this.count(account)
    this.count(address)
    return () => {
      this.wrong.delete(account)
      const others = this.wrong.get(address)
      if (others)
        others.count--
    }
  }

  private waitFor(name: string, free: number): number {
    const guesses = this.wrong.get(name)
    return guesses && guesses.count >= free ? guesses.at + Math.min(LONGEST_WAIT, 1000 * 2 ** (guesses.count - free)) - Date.now() : 0
  }

  private count(name: string) {
    if (!name)
      return
    const count = (this.wrong.get(name)?.count ?? 0) + 1
    this.wrong.delete(name)
    this.wrong.set(name, { count, at: Date.now() })
    for (const [old, { at }] of this.wrong) {
      if (at > Date.now() - FORGOTTEN_MILLISECONDS)
        return
      this.wrong.delete(old)
    }
  }
}

import { randomInt } from 'node:crypto'

const VALID_MILLISECONDS = 10 * 60_000
const TRIES = 5
/** As many codes a number gets in a while from pages that haven't shown a human at work. */
const UNCHECKED = 5
const UNCHECKED_FROM_ADDRESS = 30
const UNCHECKED_MILLISECONDS = 60 * 60_000

interface SentCode {
  code: string
  tries: number
  until: number
}

/** Verification codes. No message service is attached: the console is where they arrive. */
export class Codes {
  private readonly sent = new Map<string, SentCode>()

  private unchecked: { to: string, from: string, at: number }[] = []

  /** Whether one more code may go to a number that was asked for without the slider check. */
  allowUnchecked(to: string, from: string): boolean {
    this.unchecked = this.unchecked.filter(({ at }) => at > Date.now() - UNCHECKED_MILLISECONDS)
    const isTooMany = this.unchecked.filter(code => code.to === to).length >= UNCHECKED
      || this.unchecked.filter(code => code.from === from).length >= UNCHECKED_FROM_ADDRESS
    if (!isTooMany)
      this.unchecked.push({ to, from, at: Date.now() })
    return !isTooMany
  }

  send(to: string) {
    for (const [old, { until }] of this.sent) {
      if (until < Date.now())
        this.sent.delete(old)
    }
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.sent.set(to, { code, tries: 0, until: Date.now() + VALID_MILLISECONDS })
    console.info(`Verification code for ${to}: ${code}`)
  }

  /** A code works once, and dies after a few wrong guesses. */
  redeem(to: string, code: string): boolean {
    const sent = this.sent.get(to)
    if (!sent)
      return false
    const right = sent.code === code && sent.until > Date.now()
    if (right || ++sent.tries >= TRIES)
      this.sent.delete(to)
    return right
  }

  latest(): Record<string, string> {
    return Object.fromEntries([...this.sent].map(([to, { code }]) => [to, code]))
  }
}

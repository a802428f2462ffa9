import { randomInt } from 'node:crypto'

/** milliseconds */
const LIFETIME = 10 * 60_000
const MAX_ATTEMPTS = 5

interface SentCode {
  code: string
  attempts: number
  expires: number
}

/** Verification codes. They are written to the console, since no message service is connected. */
export class VerificationCodes {
  private readonly sent = new Map<string, SentCode>()

  send(to: string) {
    for (const [old, { expires }] of this.sent) {
      if (expires < Date.now())
        this.sent.delete(old)
    }
    const code = String(randomInt(1_000_000)).padStart(6, '0')
    this.sent.set(to, { code, attempts: 0, expires: Date.now() + LIFETIME })
    console.info(`Verification code for ${to}: ${code}`)
  }

  /** Whether the code is right. A code works once and expires after a few wrong attempts. */
  redeem(to: string, code: string): boolean {
    const sent = this.sent.get(to)
    if (!sent)
      return false
    const right = sent.code === code && sent.expires > Date.now()
    if (right || ++sent.attempts >= MAX_ATTEMPTS)
      this.sent.delete(to)
    return right
  }

  latest(): Record<string, string> {
    return Object.fromEntries([...this.sent].map(([to, { code }]) => [to, code]))
  }
}

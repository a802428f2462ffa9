import { ExpiringTokens } from '../base/expiringTokens'

const LIFETIME = 3 * 60_000

/** Computers that wait for a phone to sign them in. */
export class ComputerSignIns {
  /** The codes on their screens, and who has confirmed. */
  private readonly codes = new ExpiringTokens<{ uid: number }>(LIFETIME)
  /** What a phone that read a code may confirm, once. */
  private readonly confirmations = new ExpiringTokens<{ code: string, uid: number }>(LIFETIME)

  createCode = () => this.codes.issue({ uid: 0 })

  /** Undefined once the code has run out. */
  confirmedBy = (code: string) => this.codes.peek(code)?.uid

  /** The hash for the member's answer; undefined for a code that waits for nobody. */
  requestConfirmation(code: string, uid: number): string | undefined {
    return this.confirmedBy(code) === 0 ? this.confirmations.issue({ code, uid }) : undefined
  }

  /** True when this member was asked and the computer still waits. */
  confirm(hash: string, uid: number): boolean {
    const question = this.confirmations.redeem(hash)
    const login = question && this.codes.peek(question.code)
    if (question?.uid !== uid || login?.uid !== 0)
      return false
    login.uid = uid
    return true
  }
}

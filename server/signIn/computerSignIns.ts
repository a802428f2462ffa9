import { ExpiringTokens } from '../base/expiringTokens'

/** milliseconds */
const LIFETIME = 3 * 60_000

/** Signs a member in on a computer: the computer shows a QR code, and the member's phone scans and confirms it. */
export class ComputerSignIns {
  /** the codes shown, with the uid of the member who has confirmed, 0 until then */
  private readonly codes = new ExpiringTokens<{ uid: number }>(LIFETIME)
  /** requests for confirmation by their hash; each can be answered once */
  private readonly confirmations = new ExpiringTokens<{ code: string, uid: number }>(LIFETIME)

  createCode = () => this.codes.issue({ uid: 0 })

  /** The uid of the member who has confirmed, 0 until then; undefined when the code has expired. */
  confirmedBy = (code: string) => this.codes.peek(code)?.uid

  /** Returns the hash that the member confirms with; undefined when the code is used or has expired. */
  requestConfirmation(code: string, uid: number): string | undefined {
    return this.confirmedBy(code) === 0 ? this.confirmations.issue({ code, uid }) : undefined
  }

  /** Returns true when the hash was issued to this member and the computer still waits. */
  confirm(hash: string, uid: number): boolean {
    const request = this.confirmations.redeem(hash)
    const signIn = request && this.codes.peek(request.code)
    if (request?.uid !== uid || signIn?.uid !== 0)
      return false
    signIn.uid = uid
    return true
  }
}

import QRCode from 'qrcode'
import { ExpiringTokens } from '../base/expiringTokens'

/** A little longer than the minute after which a phone requests a new code. */
const SHOWN_LIFETIME = 90_000
const SCANNED_LIFETIME = 5 * 60_000

interface ScannedCode {
  payer: number
  reader: number
  /** cents that the reader has collected, 0 until then */
  collected: number
}

/**
 * Payment codes that a payer shows and another member scans to collect money. A code is bound to the first member who
 * scans it and pays once. A scanned code stays valid after the payer's phone shows a new one, so that there is time to
 * type the amount.
 */
export class PayCodes {
  private readonly shown = new ExpiringTokens<number>(SHOWN_LIFETIME)
  private readonly scanned = new ExpiringTokens<ScannedCode>(SCANNED_LIFETIME)
  /** shown codes by the payer's uid */
  private readonly latest = new Map<number, string>()

  /** Issues a new code for the payer and invalidates the previous one. */
  renew(payer: number): string {
    this.shown.redeem(this.latest.get(payer) ?? '')
    const code = this.shown.issue(payer)
    this.latest.set(payer, code)
    return code
  }

  /** Binds a code to the first member who scans it. Returns the payer's uid; undefined for an invalid code. */
  open(code: string, reader: number): number | undefined {
    const payer = this.shown.redeem(code)
    if (payer)
      this.scanned.issue({ payer, reader, collected: 0 }, code)
    return this.findScanned(code, reader)?.payer
  }

  findScanned(code: string, reader: number): ScannedCode | undefined {
    const reading = this.scanned.peek(code)
    return reading?.reader === reader ? reading : undefined
  }
}

export const drawPaymentCode = (origin: string, page: string) => QRCode.toDataURL(`${origin}/#/page-credit/${page}`, { width: 480, margin: 1 })

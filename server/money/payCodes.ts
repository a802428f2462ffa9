import QRCode from 'qrcode'
import { ExpiringTokens } from '../base/expiringTokens'

/** A phone that shows its code gets a new one every minute. */
const SHOWN_MILLISECONDS = 90_000
const READ_MILLISECONDS = 5 * 60_000

interface Reading {
  payer: number
  reader: number
  /** cents; 0 until the reader has taken them */
  collected: number
}

/**
 * The codes by which members let others take money from them. Each is read by one member and pays once; what has
 * been read survives the next code, so that there is time to type the amount.
 */
export class PayCodes {
  private readonly shown = new ExpiringTokens<number>(SHOWN_MILLISECONDS)
  private readonly read = new ExpiringTokens<Reading>(READ_MILLISECONDS)
  /** by the payer */
  private readonly latest = new Map<number, string>()

  /** The payer's next code; the one before it ends. */
  renew(payer: number): string {
    this.shown.redeem(this.latest.get(payer) ?? '')
    const code = this.shown.issue(payer)
    this.latest.set(payer, code)
    return code
  }

  /** Who pays, for the first member who reads the code. */
  open(code: string, reader: number): number | undefined {
    const payer = this.shown.redeem(code)
    if (payer)
      this.read.issue({ payer, reader, collected: 0 }, code)
    return this.readingOf(code, reader)?.payer
  }

  readingOf(code: string, reader: number): Reading | undefined {
    const reading = this.read.peek(code)
    return reading?.reader === reader ? reading : undefined
  }
}

export const drawPaymentCode = (origin: string, page: string) => QRCode.toDataURL(`${origin}/#/page-credit/${page}`, { width: 480, margin: 1 })

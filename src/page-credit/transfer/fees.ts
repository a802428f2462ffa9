import { centsText, feeOf } from '@/shared/money'

/** What a transfer costs and brings. The receiver gets what was typed, and the fee comes on top. */
export interface Breakdown {
  deducted: string
  fee: string
  received: string
}

const percentOf = (fee: number) => Math.min(100, Math.max(0, fee))

const short = (amount: number) => String(Number(amount.toFixed(2)))

/** Points are whole; without a fee there is nothing to tell. */
export function credit1Breakdown(entry: string, fee = 0): Breakdown | undefined {
  const amount = Number.parseInt(entry, 10)
  const percent = percentOf(fee)
  if (!(amount > 0) || !percent)
    return
  const cost = amount * percent / 100
  return { deducted: short(amount + cost), fee: short(cost), received: short(amount) }
}

export function netpointsBreakdown(entry: string, fee = 0): Breakdown | undefined {
  const amount = Number.parseFloat(entry)
  if (!(amount > 0))
    return
  const cents = Math.round(amount * 100)
  const cost = feeOf(cents, percentOf(fee))
  return { deducted: centsText(cents + cost), fee: centsText(cost), received: centsText(cents) }
}

import { centsText, feeOf } from '@/shared/money'

/** The amounts of a transfer. The receiver gets the entered amount; the sender pays the fee on top. */
export interface Breakdown {
  deducted: string
  fee: string
  received: string
}

const percentOf = (fee: number) => Math.min(100, Math.max(0, fee))

const trimmed = (amount: number) => String(Number(amount.toFixed(2)))

/** Only whole points can be transferred. Undefined without a fee. */
export function credit1Breakdown(entry: string, fee = 0): Breakdown | undefined {
  const amount = Number.parseInt(entry, 10)
  const percent = percentOf(fee)
  if (!(amount > 0) || !percent)
    return
  const cost = amount * percent / 100
  return { deducted: trimmed(amount + cost), fee: trimmed(cost), received: trimmed(amount) }
}

export function netpointsBreakdown(entry: string, fee = 0): Breakdown | undefined {
  const amount = Number.parseFloat(entry)
  if (!(amount > 0))
    return
  const cents = Math.round(amount * 100)
  const cost = feeOf(cents, percentOf(fee))
  return { deducted: centsText(cents + cost), fee: centsText(cost), received: centsText(cents) }
}

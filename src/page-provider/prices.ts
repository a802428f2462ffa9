import { CREDIT_LOT } from '@/shared/creditLot'
import { decimals } from '@/utils/texts/numberText'

export const lotPrice = (price: number) => decimals(price * CREDIT_LOT, 2)

/** The total for an amount at a price per unit. Both may be text as typed. */
export const totalOf = (amount: number | string, price: number | string) => decimals((Number(amount) || 0) * (Number(price) || 0), 2)

/** The typed price of a lot as a number, or the error to show as a text. */
export function typedPrice(typed: string, label: string): number | string {
  const text = typed.trim()
  if (!/^\d+(?:\.\d{1,2})?$/.test(text))
    return `${label}最多支持两位小数`
  return Number(text) < 0.01 ? `${label}不能低于 0.01 元` : Number(text)
}

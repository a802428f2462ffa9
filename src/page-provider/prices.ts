import { decimals } from '@/shared/money'

/** Credit is traded by the hundred, and that is what prices are shown for. */
export const LOT = 100

export const lotPrice = (price: number) => decimals(price * LOT, 2)

/** What an amount costs at the price of one, either as it was typed. */
export const totalOf = (amount: number | string, price: number | string) => decimals((Number(amount) || 0) * (Number(price) || 0), 2)

/** The price for a lot as it was typed, or what is wrong with it. */
export function typedPrice(typed: string, label: string): number | string {
  const text = typed.trim()
  if (!/^\d+(?:\.\d{1,2})?$/.test(text))
    return `${label}最多支持两位小数`
  return Number(text) < 0.01 ? `${label}不能低于 0.01 元` : Number(text)
}

/** 12.5 is "12.50". */
export function fixedAmount(value: unknown): string {
  const amount = Number(value)
  return (Number.isFinite(amount) ? amount : 0).toFixed(2)
}

/** 12.50 is "12.5"; nothing below zero. */
export function trimmedAmount(value: unknown): string {
  const amount = Math.round(Number(value) * 100) / 100
  return amount > 0 && Number.isFinite(amount) ? String(amount) : '0'
}

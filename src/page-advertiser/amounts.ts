/** Always two decimals: 12.5 becomes "12.50". */
export function fixedAmount(value: unknown): string {
  const amount = Number(value)
  return (Number.isFinite(amount) ? amount : 0).toFixed(2)
}

/** At most two decimals, without trailing zeros: 12.50 becomes "12.5". Negative amounts become "0". */
export function trimmedAmount(value: unknown): string {
  const amount = Math.round(Number(value) * 100) / 100
  return amount > 0 && Number.isFinite(amount) ? String(amount) : '0'
}

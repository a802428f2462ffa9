function isEmpty(value: unknown) {
  return value === null || value === undefined || value === ''
}

/** The integer part. */
export function displayNum(value: unknown): string {
  const number = Number.parseFloat(String(value))
  return Number.isFinite(number) ? String(Math.trunc(number)) : '0'
}

export function displayText(value: unknown): string {
  return isEmpty(value) ? '--' : String(value)
}

/** Thousands: 1500 is "1.5k", 999 is "1.0k". */
export function formatCompactK(value: unknown): string {
  const thousands = Number(value) / 1000
  if (!Number.isFinite(thousands) || thousands <= 0)
    return '0'
  return `${Number.isInteger(thousands) ? thousands : thousands.toFixed(1)}k`
}

/** Grouped digits, with a fraction of up to three decimals. */
export function formatLocaleInt(value: unknown): string {
  const number = Number(value)
  return isEmpty(value) || !Number.isFinite(number) ? '0' : number.toLocaleString('zh-CN')
}

/** The integer part with grouped digits. */
export function formatTraffic(value: unknown): string {
  return formatLocaleInt(displayNum(value))
}

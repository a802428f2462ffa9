function isEmpty(value: unknown) {
  return value === null || value === undefined || value === ''
}

/** The integer part of a number as text. */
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

/**
 * Formats a number with a fixed number of decimals. Exact halves are rounded away from zero: 4.25 is "4.3", while
 * 1.005, which is stored as slightly less, is "1.00".
 */
export function decimals(value: number, places: number): string {
  const scaled = Math.abs(value) * 10 ** places
  const isHalf = scaled % 1 === 0.5 && scaled / 10 ** places === Math.abs(value)
  return isHalf ? (Math.sign(value) * Math.ceil(scaled) / 10 ** places).toFixed(places) : value.toFixed(places)
}

/** Formats a number with at most two decimals. */
export const numberText = (value: unknown) => Number.isFinite(Number(value)) ? decimals(Number(value), 2).replace(/\.?0+$/, '') || '0' : '0'

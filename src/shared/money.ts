/** Converts an amount such as "12.5", typed by a member or sent by a server, to 1250 cents. Undefined for anything else. */
export function toCents(amount: string | number): number | undefined {
  const [, sign, whole, fraction = ''] = /^(-?)(\d+)(?:\.(\d{0,2})0*)?$/.exec(String(amount).trim()) ?? []
  if (!whole)
    return undefined
  const cents = Number(whole) * 100 + Number(fraction.padEnd(2, '0'))
  if (Number.isSafeInteger(cents))
    return sign ? -cents : cents
}

/** Formats cents: 1250 is "12.50". */
export function centsText(cents: number): string {
  const whole = Math.abs(Math.round(cents))
  return `${cents < 0 ? '-' : ''}${Math.trunc(whole / 100)}.${String(whole % 100).padStart(2, '0')}`
}

/** A fee in percent, rounded down to whole cents. */
export const feeOf = (cents: number, percent: number) => Math.floor(cents * percent / 100)

const roundToCents = (amount: number) => Math.round(amount * 100) / 100

/** The value of points at an exchange ratio, less a fee in percent. App and server round each step in the same way. */
export function exchange(points: number, ratio: number, rate: number): { gross: number, fee: number, net: number } {
  const gross = roundToCents(points * ratio)
  const fee = roundToCents(gross * rate / 100)
  const net = roundToCents(gross - fee)
  return net < 0 ? { gross, fee: gross, net: 0 } : { gross, fee, net }
}

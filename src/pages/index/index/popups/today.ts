const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The local date as eight digits. */
export function today(now = new Date()): string {
  return `${now.getFullYear()}${twoDigits(now.getMonth() + 1)}${twoDigits(now.getDate())}`
}

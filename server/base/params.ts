/** Whether a parameter is a record of its own. */
export const isFields = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null && !Array.isArray(value)

/** A parameter as trimmed text; anything but text or a number is empty. */
export function text(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

/** A parameter as ids that are joined by ",". */
export const idsIn = (value: unknown) => text(value).split(',').map(whole).filter(id => id > 0)

/** A parameter as a whole number, 0 when it is none. */
export function whole(value: unknown): number {
  const number = Number(text(value) || 0)
  return Number.isSafeInteger(number) ? number : 0
}

/** A record that travels as JSON text, empty when it is none. */
export function parseFields(value: unknown): Record<string, unknown> {
  try {
    const fields: unknown = JSON.parse(text(value))
    return isFields(fields) ? fields : {}
  }
  catch {
    return {}
  }
}

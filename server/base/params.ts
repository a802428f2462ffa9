import { isRecord } from '../../src/shared/values'

/** A parameter as trimmed text; empty unless it is a text or a number. */
export function text(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''
}

/** The ids in a parameter that joins them by ",". */
export const idsIn = (value: unknown) => text(value).split(',').map(whole).filter(id => id > 0)

/** A parameter as a whole number; 0 when it isn't one. */
export function whole(value: unknown): number {
  const number = Number(text(value) || 0)
  return Number.isSafeInteger(number) ? number : 0
}

/** An object that was sent as JSON text; empty when the text is no such JSON. */
export function parseFields(value: unknown): Record<string, unknown> {
  try {
    const fields: unknown = JSON.parse(text(value))
    return isRecord(fields) ? fields : {}
  }
  catch {
    return {}
  }
}

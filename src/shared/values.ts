export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Reads a record or its JSON text; undefined for anything else. */
export function parseRecord(value: unknown): Record<string, unknown> | undefined {
  try {
    const record: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return isRecord(record) ? record : undefined
  }
  catch {
    return undefined
  }
}

/**
 * A text or a number as text. Everything else counts as missing: what others wrote may hold a record in place of a text,
 * and `String` throws for some of them.
 */
export function textOf(value: unknown): string {
  return typeof value === 'string' ? value : Number.isFinite(value) ? String(value) : ''
}

/** The integer at the start of a value, 0 without one. */
export function toInteger(value: unknown): number {
  return (Number.isSafeInteger(value) ? value as number : Number.parseInt(textOf(value), 10)) || 0
}

export function isJsonString(text: unknown): boolean {
  if (typeof text !== 'string')
    return false
  try {
    const value: unknown = JSON.parse(text)
    return typeof value === 'object' && value !== null
  }
  catch {
    return false
  }
}

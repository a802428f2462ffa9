export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** The whole number that a value starts with, 0 without one. */
export function toInteger(value: unknown): number {
  return Number.parseInt(String(value), 10) || 0
}

import { toInteger } from './values'

/** An id as a number, 0 for none: ids arrive as numbers and as texts. */
export function positiveInteger(value: unknown): number {
  return Math.max(0, toInteger(value))
}

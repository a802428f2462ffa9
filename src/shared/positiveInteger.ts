import { toInteger } from './values'

/** Converts an id to a number, 0 for none: ids are sent as numbers or as texts. */
export function positiveInteger(value: unknown): number {
  return Math.max(0, toInteger(value))
}

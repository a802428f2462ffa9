import { isRecord, toInteger } from '@/shared/values'
import type { StudyCategory } from './study.dto'

/**
 * The payload of a content module's reply: `data`, or `message` when that is a record.
 * @shaped
 */
export function contentPayloadOf<Payload extends object>(reply: { data?: unknown, message?: unknown } | undefined): Partial<Payload> {
  return ([reply?.data, reply?.message].find(isRecord) ?? {}) as Partial<Payload>
}

/** Sorts by sequence, highest first, then by id, newest first. */
const inSequence = (one: StudyCategory, other: StudyCategory) =>
  toInteger(other.sequence) - toInteger(one.sequence) || toInteger(other.id) - toInteger(one.id)

export function categoriesIn(payload: Record<string, unknown>): StudyCategory[] {
  const rows = payload.categorys ?? payload.category ?? payload.categories
  return Array.isArray(rows) ? rows : isRecord(rows) ? Object.values(rows) as StudyCategory[] : []
}

export const childrenOf = (rows: StudyCategory[], pid: number) => rows.filter(row => toInteger(row.pid) === pid).sort(inSequence)

/** The top-level categories, or all categories when the server marks none as top-level. */
export function pickTabsFromTypes(rows: StudyCategory[]): StudyCategory[] {
  const top = childrenOf(rows, 0)
  return top.length ? top : [...rows].sort(inSequence)
}

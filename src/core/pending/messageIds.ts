import { textOf } from '@/shared/values'

const MAX_IDS = 20

/** The id as text; empty for everything that stands for "no message". */
export function messageId(value: unknown): string {
  const id = textOf(value).trim()
  return ['0', 'null', 'undefined'].includes(id) ? '' : id
}

/** Compares numeric ids as texts, since they can exceed safe integers; undefined when one of them isn't numeric. */
export function compareIds(a: string, b: string): number | undefined {
  if (!/^\d+$/.test(a) || !/^\d+$/.test(b))
    return undefined
  const left = a.replace(/^0+/, '')
  const right = b.replace(/^0+/, '')
  if (left.length !== right.length)
    return left.length - right.length
  if (left === right)
    return 0
  return left < right ? -1 : 1
}

/** The latest ids, in the order in which they were first seen. */
export function joinIds(known: string[], added: string[]): string[] {
  return [...new Set([...known, ...added].map(messageId).filter(Boolean))].slice(-MAX_IDS)
}

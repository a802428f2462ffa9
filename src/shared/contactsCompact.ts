import { positiveInteger } from './positiveInteger'
import { isRecord, textOf, toInteger } from './values'

/* The compact format in which thousands of friends are sent and stored. */

/** A friend in the compact format. */
export interface CompactContactRow {
  /** uid */
  u: number
  /** index letter: "A" to "Z", or "#" */
  l: string
  /** the name under which the member sees the friend */
  r: string
  /** profile picture, or empty */
  a: string
  /** the sum of the FLAG_… values below; absent if none is set */
  f?: number
}

/** A friend as lists display it. */
export interface ContactRow {
  fuid: number
  letter: string
  remark: string
  avatar: string
  is_blocked: number
  blocked_me: number
  is_fans: number
  contact_status: { phone_allowed: number, wechat_allowed: number }
}

export interface LetterGroup<Row> {
  letter: string
  list: Row[]
}

/** The index letter of names that don't start with a Latin letter. */
export const LETTER_HASH = '#'
/** The sort key of "#", which places it after "Z". */
export const LETTER_TAIL_KEY = '{'

export const FLAG_IS_BLOCKED = 1
export const FLAG_BLOCKED_ME = 2
export const FLAG_IS_FANS = 4
export const FLAG_PHONE_ALLOWED = 8
export const FLAG_WECHAT_ALLOWED = 16

export function normalizeLetter(value: unknown): string {
  const first = textOf(value).trim().toUpperCase().charAt(0)
  return first >= 'A' && first <= 'Z' ? first : LETTER_HASH
}

export function letterSortKey(value: unknown): string {
  const letter = normalizeLetter(value)
  return letter === LETTER_HASH ? LETTER_TAIL_KEY : letter
}

/** Returns null if the row has no valid uid. */
export function normalizeCompact(row: unknown): CompactContactRow | null {
  const u = isRecord(row) ? positiveInteger(row.u) : 0
  if (!isRecord(row) || !u)
    return null
  const f = toInteger(row.f)
  return { u, l: normalizeLetter(row.l), r: textOf(row.r), a: typeof row.a === 'string' ? row.a : '', ...f && { f } }
}

export function normalizeRows(rows: unknown[]): CompactContactRow[] {
  return rows.flatMap(row => normalizeCompact(row) ?? [])
}

export function expandRow({ u, l, r, a, f = 0 }: CompactContactRow): ContactRow {
  const has = (flag: number) => Number((f & flag) !== 0)
  return {
    fuid: u,
    letter: l,
    remark: r,
    avatar: a,
    is_blocked: has(FLAG_IS_BLOCKED),
    blocked_me: has(FLAG_BLOCKED_ME),
    is_fans: has(FLAG_IS_FANS),
    contact_status: { phone_allowed: has(FLAG_PHONE_ALLOWED), wechat_allowed: has(FLAG_WECHAT_ALLOWED) },
  }
}

/** Sorts in place: by letter, then by uid. */
export function sortCompact(rows: CompactContactRow[]): CompactContactRow[] {
  return rows.sort((a, b) => a.l === b.l ? a.u - b.u : letterSortKey(a.l) < letterSortKey(b.l) ? -1 : 1)
}

/** The 32-bit FNV-1a hash of the text's UTF-16 code units. */
export function fnv1a32(text: string): number {
  let hash = 0x811C9DC5
  for (let i = 0; i < text.length; i++)
    hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193)
  return hash >>> 0
}

/** A digest to compare the friends of the app with those of the server, independent of their order. */
export function fuidsDigest(uids: unknown[]): string {
  const known = [...new Set(uids.map(positiveInteger))].filter(Boolean).sort((a, b) => a - b)
  return `${known.length}:${known.reduce((sum, uid) => sum + uid, 0)}:${fnv1a32(known.join())}`
}

export const fuidsOf = (rows: CompactContactRow[]) => rows.map(row => row.u)

/** Groups consecutive rows with the same letter, so the rows have to be sorted. */
export function groupContactRows<Row extends { letter: string }>(rows: Row[]): LetterGroup<Row>[] {
  const groups: LetterGroup<Row>[] = []
  for (const row of rows) {
    const letter = normalizeLetter(row.letter)
    if (groups.at(-1)?.letter !== letter)
      groups.push({ letter, list: [] })
    groups.at(-1)!.list.push(row)
  }
  return groups
}

export const groupExpanded = (rows: CompactContactRow[]) => groupContactRows(rows.map(expandRow))

function isSame(a: CompactContactRow, b: CompactContactRow) {
  return a.l === b.l && a.r === b.r && a.a === b.a && (a.f ?? 0) === (b.f ?? 0)
}

/** Adds and updates rows. If `fuids` is given, removes all friends who aren't in it. */
export function mergeCompact(rows: CompactContactRow[], changed: unknown[], fuids: unknown[] | null) {
  const byUid = new Map(rows.map(row => [row.u, row]))
  let added = 0
  let updated = 0
  for (const row of normalizeRows(changed)) {
    const known = byUid.get(row.u)
    if (known && isSame(known, row))
      continue
    if (known)
      updated++
    else
      added++
    byUid.set(row.u, row)
  }
  const remaining = fuids && new Set(fuids.map(positiveInteger))
  const result = [...byUid.values()].filter(row => !remaining || remaining.has(row.u))
  const removed = byUid.size - result.length
  return { rows: added + updated + removed ? sortCompact(result) : rows, added, updated, removed }
}

import { positiveInteger } from './positiveInteger'
import { isRecord, toInteger } from './values'

/* How friends travel and are kept by the thousand. The server shares it, so this file needs neither a browser nor a running app. */

/** One friend, as short as it gets. */
export interface CompactContactRow {
  /** uid */
  u: number
  /** index letter: "A" to "Z", or "#" */
  l: string
  /** the name that the member has for the friend */
  r: string
  /** picture, or empty */
  a: string
  /** the flags below; absent for none */
  f?: number
}

/** One friend, as lists show it. */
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

/** The letter of names that don't begin with a Latin one. */
export const LETTER_HASH = '#'
/** Stands for it when rows are sorted, since it comes after "Z". */
export const LETTER_TAIL_KEY = '{'

export const FLAG_IS_BLOCKED = 1
export const FLAG_BLOCKED_ME = 2
export const FLAG_IS_FANS = 4
export const FLAG_PHONE_ALLOWED = 8
export const FLAG_WECHAT_ALLOWED = 16

const textOf = (value: unknown) => typeof value === 'string' || Number.isFinite(value) ? String(value) : ''

export function normalizeLetter(value: unknown): string {
  const first = String(value ?? '').trim().toUpperCase().charAt(0)
  return first >= 'A' && first <= 'Z' ? first : LETTER_HASH
}

export function letterSortKey(value: unknown): string {
  const letter = normalizeLetter(value)
  return letter === LETTER_HASH ? LETTER_TAIL_KEY : letter
}

/** Null for what is no friend. */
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

/** In place: by letter, then by uid. */
export function sortCompact(rows: CompactContactRow[]): CompactContactRow[] {
  return rows.sort((a, b) => a.l === b.l ? a.u - b.u : letterSortKey(a.l) < letterSortKey(b.l) ? -1 : 1)
}

/** FNV-1a over the text's UTF-16 units. */
export function fnv1a32(text: string): number {
  let hash = 0x811C9DC5
  for (let i = 0; i < text.length; i++)
    hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193)
  return hash >>> 0
}

/** Tells whether two sides hold the same friends, in whatever order. */
export function fuidsDigest(uids: unknown[]): string {
  const known = [...new Set(uids.map(positiveInteger))].filter(Boolean).sort((a, b) => a - b)
  return `${known.length}:${known.reduce((sum, uid) => sum + uid, 0)}:${fnv1a32(known.join())}`
}

export const fuidsOf = (rows: CompactContactRow[]) => rows.map(row => row.u)

/** Rows that follow each other under one letter are a group, so they have to be in order. */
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

/** `fuids` names everybody who is still a friend; without it, nobody goes. */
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
  const still = fuids && new Set(fuids.map(positiveInteger))
  const left = [...byUid.values()].filter(row => !still || still.has(row.u))
  const removed = byUid.size - left.length
  return { rows: added + updated + removed ? sortCompact(left) : rows, added, updated, removed }
}

import { fitsBytes } from '@/core/byteLength'
import { type CompactContactRow, normalizeCompact, normalizeLetter } from '@/shared/contactsCompact'
import { isRecord } from '@/shared/values'
import type { ContactPage, ContactsBucket, ContactsManifest, ContactsWindow, StoredContactsManifest } from './contactsDirectory.dto'

/* What the server and the phone's storage give is checked whole: a record that breaks a rule isn't used at all. */

export const CONTACTS_LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#']
/** rows, before the server has said how many it gives */
export const CONTACTS_DEFAULT_PAGE_SIZE = 200
export const CONTACTS_MAX_PAGE_SIZE = 500
/** Nobody has a higher uid, so the rows before it are a letter's last ones. */
export const CONTACTS_MAX_CURSOR = 2 ** 31 - 1
export const CONTACTS_MAX_COMPACT_FIELD_BYTES = 4096
export const CONTACTS_MAX_COMPACT_ROW_BYTES = 8192

/** The code names the first rule that a record breaks, or is the server's own. */
export class ContactsValidationError extends Error {
  override readonly name = 'ContactsValidationError'
  readonly retriable = false
  readonly code: string
  /** The server refused. */
  server?: boolean
  /** The server no longer has the version that was asked for. */
  stale?: boolean

  constructor(code = 'invalid_contacts_payload', message = code) {
    super(message)
    this.code = code
  }
}

function must(condition: unknown, code: string): asserts condition {
  if (!condition)
    throw new ContactsValidationError(code)
}

/** Numbers arrive as numbers and as digits; anything else is none. */
function wholeNumber(value: unknown): number {
  const number = typeof value === 'string' && /^\s*\d+\s*$/.test(value) ? Number(value) : value
  return Number.isSafeInteger(number) ? number as number : Number.NaN
}

function count(value: unknown, code: string): number {
  const number = wholeNumber(value)
  must(number >= 0, code)
  return number
}

function pageLimit(value: unknown, countCode = 'invalid_count', limitCode = 'invalid_limit'): number {
  const number = count(value, countCode)
  must(number >= 1 && number <= CONTACTS_MAX_PAGE_SIZE, limitCode)
  return number
}

/** 0 for what names nobody. */
export function normalizeContactUid(value: unknown): number {
  return Math.max(0, wholeNumber(value) || 0)
}

/** A revision may be longer than any number, so it is a text of digits; empty for what is none. */
export function normalizeContactRevision(value: unknown): string {
  const text = typeof value === 'string' || Number.isSafeInteger(value) ? String(value).trim() : ''
  return /^\d+$/.test(text) ? text.replace(/^0+/, '') : ''
}

export const normalizeContactCursor = (value: unknown) => Math.min(CONTACTS_MAX_CURSOR, normalizeContactUid(value))
export const normalizeContactLetter = normalizeLetter
export const letterRank = (value: unknown) => CONTACTS_LETTERS.indexOf(normalizeContactLetter(value))

const isLetter = (value: unknown): value is string => typeof value === 'string' && CONTACTS_LETTERS.includes(value)

export function cursorToken(afterFuid?: unknown, beforeFuid?: unknown): string {
  const [after, before] = [normalizeContactCursor(afterFuid), normalizeContactCursor(beforeFuid)]
  must(!after || !before, 'ambiguous_contact_cursor')
  return after ? `a:${after}` : before ? `b:${before}` : 'i'
}

export function contactPageKey(uid: unknown, revision: unknown, letter: unknown, afterFuid?: unknown, beforeFuid?: unknown): string {
  const identity = [normalizeContactUid(uid), normalizeContactRevision(revision)]
  must(identity.every(Boolean), 'invalid_contact_page_identity')
  return [...identity, normalizeContactLetter(letter), cursorToken(afterFuid, beforeFuid)].join(':')
}

export function contactRequestKey(kind: string, uid: unknown, revision: unknown, letter?: unknown, afterFuid?: unknown, beforeFuid?: unknown, limit?: unknown): string {
  if (kind === 'manifest')
    return `manifest:${normalizeContactUid(uid)}:${normalizeContactRevision(revision) || 'cold'}`
  return `window:${contactPageKey(uid, revision, letter, afterFuid, beforeFuid)}:${count(limit, 'invalid_request_limit')}`
}

function checkRow(row: unknown, letter: string): CompactContactRow {
  must(isRecord(row), 'invalid_contact_row')
  const uid = normalizeContactUid(row.u)
  must(uid, 'invalid_contact_uid')
  must(isLetter(row.l) && row.l === letter, 'invalid_contact_letter')
  must(typeof row.r === 'string' || Number.isFinite(row.r), 'invalid_contact_remark')
  must(typeof row.a === 'string', 'invalid_contact_avatar')
  must(fitsBytes(String(row.r), CONTACTS_MAX_COMPACT_FIELD_BYTES), 'contact_remark_too_large')
  must(fitsBytes(row.a, CONTACTS_MAX_COMPACT_FIELD_BYTES), 'contact_avatar_too_large')
  must(row.f === undefined || count(row.f, 'invalid_contact_flags') <= 31, 'invalid_contact_flags')
  const normal = normalizeCompact(row)
  must(normal?.u === uid, 'invalid_contact_row')
  must(fitsBytes(JSON.stringify(normal), CONTACTS_MAX_COMPACT_ROW_BYTES), 'contact_row_too_large')
  return normal!
}

function checkRows(rows: unknown, letter: string, most = CONTACTS_MAX_PAGE_SIZE): CompactContactRow[] {
  must(Array.isArray(rows) && rows.length <= most, 'invalid_contact_rows')
  let last = 0
  return rows.map((row) => {
    const checked = checkRow(row, letter)
    must(checked.u > last, 'invalid_contact_order')
    last = checked.u
    return checked
  })
}

function checkBuckets(buckets: unknown, total: number): ContactsBucket[] {
  must(Array.isArray(buckets) && buckets.length <= CONTACTS_LETTERS.length, 'invalid_contacts_buckets')
  let last = -1
  const checked = buckets.map((bucket: unknown) => {
    must(isRecord(bucket), 'invalid_contacts_bucket')
    const { l, c } = bucket
    must(isLetter(l), 'invalid_contacts_bucket_letter')
    must(letterRank(l) > last, 'invalid_contacts_bucket_order')
    last = letterRank(l)
    const friends = count(c, 'invalid_contacts_bucket_count')
    must(friends, 'invalid_contacts_bucket_count')
    return { l, c: friends }
  })
  must(checked.reduce((sum, { c }) => sum + c, 0) === total, 'contacts_total_mismatch')
  return checked
}

function checkBounds(rows: CompactContactRow[], first: unknown, last: unknown, code: string, emptyCode = code): [first: number, last: number] {
  const bounds: [number, number] = [normalizeContactCursor(first), normalizeContactCursor(last)]
  must(bounds[0] === (rows[0]?.u ?? 0) && bounds[1] === (rows.at(-1)?.u ?? 0), rows.length ? code : emptyCode)
  return bounds
}

function checkAnswer(reply: unknown, kind: 'manifest' | 'window'): Record<string, unknown> {
  must(isRecord(reply), `invalid_${kind}_envelope`)
  if (reply.ok === true)
    return reply
  const code = typeof reply.error === 'string' && reply.error ? reply.error : `${kind}_failed`
  throw Object.assign(new ContactsValidationError(code), { server: true, stale: reply.stale === true })
}

export function validateContactsManifest(reply: unknown): ContactsManifest {
  const answer = checkAnswer(reply, 'manifest')
  must(answer.stale === false && typeof answer.unchanged === 'boolean', 'invalid_manifest_flags')
  const revision = normalizeContactRevision(answer.revision)
  must(revision, 'invalid_manifest_revision')
  if (answer.unchanged)
    return { ok: true, stale: false, unchanged: true, revision }

  const total = count(answer.total, 'invalid_manifest_total')
  const page_size = pageLimit(answer.page_size, 'invalid_manifest_page_size', 'invalid_manifest_page_size')
  const max_page_size = pageLimit(answer.max_page_size, 'invalid_manifest_max_page_size', 'invalid_manifest_max_page_size')
  must(page_size <= max_page_size, 'invalid_manifest_limits')
  const buckets = checkBuckets(answer.buckets, total)
  const [first] = buckets
  must(first || answer.first_window === null, 'invalid_empty_manifest_window')
  must(!first || isRecord(answer.first_window), 'missing_manifest_first_window')
  const first_window = first ? validateContactsWindow(answer.first_window, { revision, letter: first.l, maxRows: page_size }) : null
  return { ok: true, stale: false, unchanged: false, revision, total, buckets, page_size, max_page_size, first_window }
}

interface ExpectedWindow {
  revision?: string
  letter?: string
  maxRows?: number
}

export function validateContactsWindow(reply: unknown, expected: ExpectedWindow = {}): ContactsWindow {
  const answer = checkAnswer(reply, 'window')
  must(answer.stale === false, 'invalid_window_stale_flag')
  const revision = normalizeContactRevision(answer.revision)
  must(revision, 'invalid_window_revision')
  must(!expected.revision || revision === normalizeContactRevision(expected.revision), 'window_revision_mismatch')
  const { l, has_before, has_after, checksum } = answer
  must(isLetter(l), 'invalid_window_letter')
  must(!expected.letter || l === normalizeContactLetter(expected.letter), 'window_letter_mismatch')
  const rows = checkRows(answer.rows, l, Math.min(CONTACTS_MAX_PAGE_SIZE, expected.maxRows || CONTACTS_MAX_PAGE_SIZE))
  const [first_fuid, last_fuid] = checkBounds(rows, answer.first_fuid, answer.last_fuid, 'window_bounds_mismatch', 'invalid_empty_window_bounds')
  must(typeof has_before === 'boolean' && typeof has_after === 'boolean', 'invalid_window_flags')
  must(typeof checksum === 'string' && /^[\da-f]{64}$/i.test(checksum), 'invalid_contacts_checksum')
  return { ok: true, stale: false, revision, l, rows, first_fuid, last_fuid, has_before, has_after, checksum: checksum.toLowerCase() }
}

/** `cursor`: what the window was asked with. */
export function createContactPage(uid: unknown, window: unknown, { afterFuid, beforeFuid }: { afterFuid?: number, beforeFuid?: number } = {}): ContactPage {
  const { revision, l: letter, rows, first_fuid, last_fuid, has_before, has_after, checksum } = validateContactsWindow(window)
  return {
    key: contactPageKey(uid, revision, letter, afterFuid, beforeFuid),
    uid: normalizeContactUid(uid),
    revision,
    letter,
    cursor: cursorToken(afterFuid, beforeFuid),
    rows,
    firstFuid: first_fuid,
    lastFuid: last_fuid,
    hasBefore: has_before,
    hasAfter: has_after,
    serverChecksum: checksum,
    touchedAt: Date.now(),
  }
}

export function validateStoredContactPage(record: unknown): ContactPage {
  must(isRecord(record), 'invalid_cached_page')
  const { letter, cursor, hasBefore, hasAfter, serverChecksum } = record
  const [uid, revision] = [normalizeContactUid(record.uid), normalizeContactRevision(record.revision)]
  must(uid && revision && isLetter(letter) && typeof cursor === 'string', 'invalid_cached_page_identity')
  must(/^(?:i|[ab]:[1-9]\d*)$/.test(cursor), 'invalid_cached_page_cursor')
  const rows = checkRows(record.rows, letter)
  const [firstFuid, lastFuid] = checkBounds(rows, record.firstFuid, record.lastFuid, 'invalid_cached_page_bounds')
  must(typeof hasBefore === 'boolean' && typeof hasAfter === 'boolean', 'invalid_cached_page_flags')
  const key = [uid, revision, letter, cursor].join(':')
  must(record.key === key, 'invalid_cached_page_key')
  const touchedAt = count(record.touchedAt || 0, 'invalid_cached_page_timestamp')
  return { key, uid, revision, letter, cursor, rows, firstFuid, lastFuid, hasBefore, hasAfter, serverChecksum: typeof serverChecksum === 'string' ? serverChecksum : '', touchedAt }
}

export function validateStoredContactsManifest(record: unknown): StoredContactsManifest {
  must(isRecord(record), 'invalid_cached_manifest')
  const total = count(record.total, 'invalid_cached_manifest_total')
  const [uid, revision] = [normalizeContactUid(record.uid), normalizeContactRevision(record.revision)]
  must(uid && revision, 'invalid_cached_manifest_identity')
  const buckets = checkBuckets(record.buckets, total)
  const pageSize = pageLimit(record.pageSize)
  const maxPageSize = pageLimit(record.maxPageSize)
  must(pageSize <= maxPageSize, 'invalid_cached_manifest_limits')
  const letter = record.activeLetter ? normalizeContactLetter(record.activeLetter) : ''
  const activeLetter = buckets.some(({ l }) => l === letter) ? letter : buckets[0]?.l ?? ''
  const lastVerifiedAt = count(record.lastVerifiedAt || 0, 'invalid_cached_manifest_timestamp')
  return { uid, revision, total, buckets, pageSize, maxPageSize, activeLetter, lastVerifiedAt }
}

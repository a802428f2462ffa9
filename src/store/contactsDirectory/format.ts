import { fitsBytes } from '@/core/byteLength'
import { type CompactContactRow, letterSortKey, normalizeCompact } from '@/core/contactsCompact'
import { isRecord } from '@/core/values'
import type { ContactsBucket, ContactsManifest, ContactsSummary, ContactsWindow } from './record'

/* What the server and the phone's storage give is checked whole: a record that breaks a rule isn't used at all. */

const maxPageSize = 500
const maxFieldBytes = 4096
const maxRowBytes = 8192

/** The code names the first rule that a record breaks, or is the server's own. */
export class ContactsValidationError extends Error {
  override readonly name = 'ContactsValidationError'
  readonly code: string
  /** the server no longer has the version that was asked for */
  readonly stale: boolean

  constructor(code: string, stale = false) {
    super(code)
    this.code = code
    this.stale = stale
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

/** 0 for what names nobody. */
export function normalizeContactUid(value: unknown): number {
  return Math.max(0, wholeNumber(value) || 0)
}

/** A revision may be longer than any number, so it is a text of digits; empty for what is none. */
export function normalizeContactRevision(value: unknown): string {
  const text = typeof value === 'string' || Number.isSafeInteger(value) ? String(value).trim() : ''
  return /^\d+$/.test(text) ? text.replace(/^0+/, '') : ''
}

const isLetter = (value: unknown): value is string => typeof value === 'string' && /^[A-Z#]$/.test(value)

function limit(value: unknown, code: string): number {
  const number = wholeNumber(value)
  must(number >= 1 && number <= maxPageSize, code)
  return number
}

function checkRow(row: unknown, letter: string): CompactContactRow {
  must(isRecord(row), 'invalid_contact_row')
  must(normalizeContactUid(row.u), 'invalid_contact_uid')
  must(row.l === letter, 'invalid_contact_letter')
  must(typeof row.r === 'string' || Number.isFinite(row.r), 'invalid_contact_remark')
  must(typeof row.a === 'string', 'invalid_contact_avatar')
  must(fitsBytes(String(row.r), maxFieldBytes), 'contact_remark_too_large')
  must(fitsBytes(row.a, maxFieldBytes), 'contact_avatar_too_large')
  const flags = row.f === undefined ? 0 : wholeNumber(row.f)
  must(flags >= 0 && flags <= 31, 'invalid_contact_flags')
  const normal = normalizeCompact(row)
  must(normal, 'invalid_contact_row')
  must(fitsBytes(JSON.stringify(normal), maxRowBytes), 'contact_row_too_large')
  return normal
}

function checkRows(rows: unknown, letter: string, most: number): CompactContactRow[] {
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
  must(Array.isArray(buckets), 'invalid_contacts_buckets')
  let last = ''
  const checked = buckets.map((bucket: unknown) => {
    must(isRecord(bucket), 'invalid_contacts_bucket')
    const { l, c } = bucket
    must(isLetter(l), 'invalid_contacts_bucket_letter')
    must(letterSortKey(l) > last, 'invalid_contacts_bucket_order')
    last = letterSortKey(l)
    const count = wholeNumber(c)
    must(count > 0, 'invalid_contacts_bucket_count')
    return { l, c: count }
  })
  must(checked.reduce((sum, { c }) => sum + c, 0) === total, 'contacts_total_mismatch')
  return checked
}

function checkSummary(record: Record<string, unknown>): ContactsSummary {
  const revision = normalizeContactRevision(record.revision)
  must(revision, 'invalid_manifest_revision')
  const total = wholeNumber(record.total)
  must(total >= 0, 'invalid_manifest_total')
  const page_size = limit(record.page_size, 'invalid_manifest_page_size')
  const max_page_size = limit(record.max_page_size, 'invalid_manifest_max_page_size')
  must(page_size <= max_page_size, 'invalid_manifest_limits')
  return { revision, total, buckets: checkBuckets(record.buckets, total), page_size, max_page_size }
}

function checkAnswer(reply: unknown, kind: 'manifest' | 'window'): Record<string, unknown> {
  must(isRecord(reply), `invalid_${kind}_envelope`)
  if (reply.ok !== true)
    throw new ContactsValidationError(typeof reply.error === 'string' && reply.error ? reply.error : `${kind}_failed`, reply.stale === true)
  must(reply.stale === false, `invalid_${kind}_flags`)
  return reply
}

export function validateContactsWindow(reply: unknown, expected: { revision: string, letter: string, maxRows: number }): ContactsWindow {
  const answer = checkAnswer(reply, 'window')
  must(normalizeContactRevision(answer.revision) === expected.revision, 'window_revision_mismatch')
  must(answer.l === expected.letter, 'window_letter_mismatch')
  const rows = checkRows(answer.rows, expected.letter, expected.maxRows)
  const [first_fuid, last_fuid] = [rows[0]?.u ?? 0, rows.at(-1)?.u ?? 0]
  must(normalizeContactUid(answer.first_fuid) === first_fuid && normalizeContactUid(answer.last_fuid) === last_fuid, 'window_bounds_mismatch')
  const { has_before, has_after, checksum } = answer
  must(typeof has_before === 'boolean' && typeof has_after === 'boolean', 'invalid_window_flags')
  must(typeof checksum === 'string' && /^[\da-f]{64}$/i.test(checksum), 'invalid_contacts_checksum')
  return { ok: true, stale: false, revision: expected.revision, l: expected.letter, rows, first_fuid, last_fuid, has_before, has_after, checksum: checksum.toLowerCase() }
}

/** `known`: the revision that the app has told. */
export function validateContactsManifest(reply: unknown, known = ''): ContactsManifest {
  const answer = checkAnswer(reply, 'manifest')
  must(typeof answer.unchanged === 'boolean', 'invalid_manifest_flags')
  const revision = normalizeContactRevision(answer.revision)
  must(revision, 'invalid_manifest_revision')
  if (answer.unchanged) {
    must(revision === known, 'manifest_unchanged_revision_mismatch')
    return { ok: true, stale: false, unchanged: true, revision }
  }

  const summary = checkSummary(answer)
  const [first] = summary.buckets
  must(first || answer.first_window === null, 'invalid_empty_manifest_window')
  const first_window = first ? validateContactsWindow(answer.first_window, { revision, letter: first.l, maxRows: summary.page_size }) : null
  return { ok: true, stale: false, unchanged: false, ...summary, first_window }
}

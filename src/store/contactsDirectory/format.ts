/*
 * Turns untyped data into the typed records of the contacts directory, or throws a
 * `ContactsValidationError`. Small normalizers map different spellings of a uid, revision, letter
 * or cursor to one form, and the key builders rely on them so that equal requests get equal keys.
 * The `check…` functions verify rows, buckets and bounds and are shared by the validators of
 * replies and of stored records. A manifest passes its first window on to the window validator,
 * along with the revision, letter and row limit that it must match. Results are new objects with
 * normalized values, so callers should use them instead of the input.
 */
import { fitsBytes } from '@/core/byteLength'
import { type CompactContactRow, normalizeCompact, normalizeLetter } from '@/shared/contactsCompact'
import { isRecord } from '@/shared/values'
import type { ContactPage, ContactsBucket, ContactsManifest, ContactsWindow, StoredContactsManifest } from './contactsDirectory.dto'

/* Validates replies of the server and data from the phone's storage. One invalid value rejects the whole record. */

export const CONTACTS_LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ#']
/** rows per page until the server has sent its own limit */
export const CONTACTS_DEFAULT_PAGE_SIZE = 200
/**
 * Upper limit for both page sizes of a manifest and for the rows of any window or stored page.
 */
export const CONTACTS_MAX_PAGE_SIZE = 500
/** The highest possible uid: the page before this cursor is the last page of a letter. */
export const CONTACTS_MAX_CURSOR = 2 ** 31 - 1
export const CONTACTS_MAX_COMPACT_FIELD_BYTES = 4096
/**
 * Applies to the whole row as JSON, so a remark and an avatar of 4096 bytes each pass on their own
 * but not together.
 */
export const CONTACTS_MAX_COMPACT_ROW_BYTES = 8192

/** `code` names the first rule that the record violates, or is the error code of the server. */
export class ContactsValidationError extends Error {
  override readonly name = 'ContactsValidationError'
  readonly retriable = false
  readonly code: string
  /** The server replied with an error. */
  server?: boolean
  /** The requested revision is outdated. */
  stale?: boolean

  /**
   * Without a separate message, the code serves as the message.
   */
  constructor(code = 'invalid_contacts_payload', message = code) {
    super(message)
    this.code = code
  }
}

/**
 * Any falsy condition throws, so a uid of 0 or an empty revision can be passed directly as the
 * condition. After the call, TypeScript treats the condition as true and narrows the types of the
 * checked values.
 */
function assert(condition: unknown, code: string): asserts condition {
  if (!condition)
    throw new ContactsValidationError(code)
}

/** Accepts numbers and strings of digits. Returns NaN for anything else. */
function integerOf(value: unknown): number {
  // The pattern comes first because `Number` alone is too lenient: it reads "" as 0 and "1e3" as
  // 1000.
  const number = typeof value === 'string' && /^\s*\d+\s*$/.test(value) ? Number(value) : value
  // Fractions and values beyond 2 ** 53 - 1 become NaN. Negative numbers still pass here and are
  // handled by the callers.
  return Number.isSafeInteger(number) ? number as number : Number.NaN
}

/**
 * NaN >= 0 is false, so this one comparison refuses invalid and negative values alike. Zero is a
 * valid count.
 */
function countOf(value: unknown, code: string): number {
  const number = integerOf(value)
  assert(number >= 0, code)
  return number
}

/**
 * Tells a value that is no count from one outside 1 to 500 by separate codes; the manifest
 * validator passes the same code for both.
 */
function pageLimit(value: unknown, countCode = 'invalid_count', limitCode = 'invalid_limit'): number {
  const number = countOf(value, countCode)
  assert(number >= 1 && number <= CONTACTS_MAX_PAGE_SIZE, limitCode)
  return number
}

/** Returns 0 for an invalid uid. */
export function normalizeContactUid(value: unknown): number {
  // NaN must be replaced before `Math.max`, which would return NaN otherwise.
  return Math.max(0, integerOf(value) || 0)
}

/** Returns the digits as a string, since a revision may exceed the range of numbers; empty for an invalid revision. */
export function normalizeContactRevision(value: unknown): string {
  // A number beyond the exact integer range may have lost digits already, so large revisions are
  // accepted only as strings.
  const text = typeof value === 'string' || Number.isSafeInteger(value) ? String(value).trim() : ''
  // Removing leading zeros makes "0345" and 345 equal as strings. A revision of only zeros becomes
  // empty and thus invalid.
  return /^\d+$/.test(text) ? text.replace(/^0+/, '') : ''
}

/**
 * 0 means "no cursor", and larger uids are lowered to the maximum.
 */
export const normalizeContactCursor = (value: unknown) => Math.min(CONTACTS_MAX_CURSOR, normalizeContactUid(value))
export const normalizeContactLetter = normalizeLetter
export const letterRank = (value: unknown) => CONTACTS_LETTERS.indexOf(normalizeContactLetter(value))

/**
 * Strict on purpose of comparison: "a" is refused here, whereas `normalizeContactLetter` would
 * turn it into "A". Received letters go through this check, letters from callers through the
 * normalizer.
 */
const isLetter = (value: unknown): value is string => typeof value === 'string' && CONTACTS_LETTERS.includes(value)

/**
 * Invalid cursors count as absent, so two of them give "i". Two valid ones throw, since a page has
 * only one starting point.
 */
export function cursorToken(afterFuid?: unknown, beforeFuid?: unknown): string {
  const [after, before] = [normalizeContactCursor(afterFuid), normalizeContactCursor(beforeFuid)]
  assert(!after || !before, 'ambiguous_contact_cursor')
  return after ? `a:${after}` : before ? `b:${before}` : 'i'
}

/**
 * The parts are normalized first: uid "12", revision " 0345", letter "a" and `afterFuid` 7 give
 * "12:345:A:a:7". `validateStoredContactPage` joins the same parts in the same order, so the two
 * must change together.
 */
export function contactPageKey(uid: unknown, revision: unknown, letter: unknown, afterFuid?: unknown, beforeFuid?: unknown): string {
  const identity = [normalizeContactUid(uid), normalizeContactRevision(revision)]
  assert(identity.every(Boolean), 'invalid_contact_page_identity')
  return [...identity, normalizeContactLetter(letter), cursorToken(afterFuid, beforeFuid)].join(':')
}

/**
 * For a manifest, letter, cursor and limit are ignored, and "cold" replaces an absent revision.
 * For a window the limit is part of the key, so requests for 200 and 500 rows from the same cursor
 * stay distinct.
 */
export function contactRequestKey(kind: string, uid: unknown, revision: unknown, letter?: unknown, afterFuid?: unknown, beforeFuid?: unknown, limit?: unknown): string {
  if (kind === 'manifest')
    return `manifest:${normalizeContactUid(uid)}:${normalizeContactRevision(revision) || 'cold'}`
  return `window:${contactPageKey(uid, revision, letter, afterFuid, beforeFuid)}:${countOf(limit, 'invalid_request_limit')}`
}

function checkRow(row: unknown, letter: string): CompactContactRow {
  assert(isRecord(row), 'invalid_contact_row')
  const uid = normalizeContactUid(row.u)
  assert(uid, 'invalid_contact_uid')
  assert(isLetter(row.l) && row.l === letter, 'invalid_contact_letter')
  assert(typeof row.r === 'string' || Number.isFinite(row.r), 'invalid_contact_remark')
  assert(typeof row.a === 'string', 'invalid_contact_avatar')
  assert(fitsBytes(String(row.r), CONTACTS_MAX_COMPACT_FIELD_BYTES), 'contact_remark_too_large')
  assert(fitsBytes(row.a, CONTACTS_MAX_COMPACT_FIELD_BYTES), 'contact_avatar_too_large')
  // Flags may be absent, but null is refused. Present ones must lie between 0 and 31.
  assert(row.f === undefined || countOf(row.f, 'invalid_contact_flags') <= 31, 'invalid_contact_flags')
  const normal = normalizeCompact(row)
  // Refuses the row if normalizing yields nothing or a different uid.
  assert(normal?.u === uid, 'invalid_contact_row')
  // Measured after normalizing, because this is the form that is returned.
  assert(fitsBytes(JSON.stringify(normal), CONTACTS_MAX_COMPACT_ROW_BYTES), 'contact_row_too_large')
  return normal!
}

function checkRows(rows: unknown, letter: string, maxRows = CONTACTS_MAX_PAGE_SIZE): CompactContactRow[] {
  assert(Array.isArray(rows) && rows.length <= maxRows, 'invalid_contact_rows')
  // Uids start at 1, so the first row always passes. The strict comparison then refuses duplicates
  // as well as wrong order: 7 after 7 throws.
  let last = 0
  return rows.map((row) => {
    const checked = checkRow(row, letter)
    assert(checked.u > last, 'invalid_contact_order')
    last = checked.u
    return checked
  })
}

function checkBuckets(buckets: unknown, total: number): ContactsBucket[] {
  assert(Array.isArray(buckets) && buckets.length <= CONTACTS_LETTERS.length, 'invalid_contacts_buckets')
  // "A" has rank 0, so the start must be lower. As ranks have to rise, no letter can occur twice.
  let last = -1
  const checked = buckets.map((bucket: unknown) => {
    assert(isRecord(bucket), 'invalid_contacts_bucket')
    const { l, c } = bucket
    assert(isLetter(l), 'invalid_contacts_bucket_letter')
    assert(letterRank(l) > last, 'invalid_contacts_bucket_order')
    last = letterRank(l)
    const contacts = countOf(c, 'invalid_contacts_bucket_count')
    assert(contacts, 'invalid_contacts_bucket_count')
    return { l, c: contacts }
  })
  // Without buckets the sum is 0, so an empty list is valid only with a total of 0.
  assert(checked.reduce((sum, { c }) => sum + c, 0) === total, 'contacts_total_mismatch')
  return checked
}

/**
 * The stated bounds must equal the uids of the actual rows, for example 3 and 7 for rows 3, 5, 7.
 * Invalid bounds are read as 0, which passes only without rows.
 */
function checkBounds(rows: CompactContactRow[], first: unknown, last: unknown, code: string, emptyCode = code): [first: number, last: number] {
  const bounds: [number, number] = [normalizeContactCursor(first), normalizeContactCursor(last)]
  assert(bounds[0] === (rows[0]?.u ?? 0) && bounds[1] === (rows.at(-1)?.u ?? 0), rows.length ? code : emptyCode)
  return bounds
}

/**
 * Returns the reply if `ok` is exactly true. Anything else counts as a refusal by the server and
 * throws with `server` set, which tells it from a reply that breaks a rule here.
 */
function checkReply(reply: unknown, kind: 'manifest' | 'window'): Record<string, unknown> {
  assert(isRecord(reply), `invalid_${kind}_envelope`)
  if (reply.ok === true)
    return reply
  const code = typeof reply.error === 'string' && reply.error ? reply.error : `${kind}_failed`
  throw Object.assign(new ContactsValidationError(code), { server: true, stale: reply.stale === true })
}

export function validateContactsManifest(reply: unknown): ContactsManifest {
  const fields = checkReply(reply, 'manifest')
  assert(fields.stale === false && typeof fields.unchanged === 'boolean', 'invalid_manifest_flags')
  const revision = normalizeContactRevision(fields.revision)
  assert(revision, 'invalid_manifest_revision')
  // An unchanged manifest carries nothing but the revision; other fields are neither checked nor
  // returned.
  if (fields.unchanged)
    return { ok: true, stale: false, unchanged: true, revision }

  const total = countOf(fields.total, 'invalid_manifest_total')
  const page_size = pageLimit(fields.page_size, 'invalid_manifest_page_size', 'invalid_manifest_page_size')
  const max_page_size = pageLimit(fields.max_page_size, 'invalid_manifest_max_page_size', 'invalid_manifest_max_page_size')
  assert(page_size <= max_page_size, 'invalid_manifest_limits')
  const buckets = checkBuckets(fields.buckets, total)
  const [first] = buckets
  // Without friends the window must be null; leaving the field out is refused.
  assert(first || fields.first_window === null, 'invalid_empty_manifest_window')
  assert(!first || isRecord(fields.first_window), 'missing_manifest_first_window')
  // Ties the window to this manifest: same revision, letter of the first bucket, and no more rows
  // than the first page may have.
  const first_window = first ? validateContactsWindow(fields.first_window, { revision, letter: first.l, maxRows: page_size }) : null
  return { ok: true, stale: false, unchanged: false, revision, total, buckets, page_size, max_page_size, first_window }
}

/**
 * What the caller asked for. Fields left out or empty are not compared.
 */
interface ExpectedWindow {
  revision?: string
  letter?: string
  maxRows?: number
}

export function validateContactsWindow(reply: unknown, expected: ExpectedWindow = {}): ContactsWindow {
  const fields = checkReply(reply, 'window')
  assert(fields.stale === false, 'invalid_window_stale_flag')
  const revision = normalizeContactRevision(fields.revision)
  assert(revision, 'invalid_window_revision')
  // Only normalized values are compared, so an expected "0345" matches a reply with 345.
  assert(!expected.revision || revision === normalizeContactRevision(expected.revision), 'window_revision_mismatch')
  const { l, has_before, has_after, checksum } = fields
  assert(isLetter(l), 'invalid_window_letter')
  assert(!expected.letter || l === normalizeContactLetter(expected.letter), 'window_letter_mismatch')
  // A limit of 0 or none falls back to 500, and a higher one is lowered to it.
  const rows = checkRows(fields.rows, l, Math.min(CONTACTS_MAX_PAGE_SIZE, expected.maxRows || CONTACTS_MAX_PAGE_SIZE))
  const [first_fuid, last_fuid] = checkBounds(rows, fields.first_fuid, fields.last_fuid, 'window_bounds_mismatch', 'invalid_empty_window_bounds')
  assert(typeof has_before === 'boolean' && typeof has_after === 'boolean', 'invalid_window_flags')
  assert(typeof checksum === 'string' && /^[\da-f]{64}$/i.test(checksum), 'invalid_contacts_checksum')
  return { ok: true, stale: false, revision, l, rows, first_fuid, last_fuid, has_before, has_after, checksum: checksum.toLowerCase() }
}

/** `afterFuid` and `beforeFuid` are the cursor with which the window was requested. */
export function createContactPage(uid: unknown, window: unknown, { afterFuid, beforeFuid }: { afterFuid?: number, beforeFuid?: number } = {}): ContactPage {
  // No expectations are passed here, so a caller that needs the window to match its request must
  // compare them beforehand. A window that was validated already passes again.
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
  assert(isRecord(record), 'invalid_cached_page')
  const { letter, cursor, hasBefore, hasAfter, serverChecksum } = record
  const [uid, revision] = [normalizeContactUid(record.uid), normalizeContactRevision(record.revision)]
  assert(uid && revision && isLetter(letter) && typeof cursor === 'string', 'invalid_cached_page_identity')
  // Accepts only the spelling that `cursorToken` writes. "a:007" is refused, as it would be a
  // second key for the page "a:7".
  assert(/^(?:i|[ab]:[1-9]\d*)$/.test(cursor), 'invalid_cached_page_cursor')
  const rows = checkRows(record.rows, letter)
  const [firstFuid, lastFuid] = checkBounds(rows, record.firstFuid, record.lastFuid, 'invalid_cached_page_bounds')
  assert(typeof hasBefore === 'boolean' && typeof hasAfter === 'boolean', 'invalid_cached_page_flags')
  // Rebuilding the key from the checked parts reveals a record whose key and content don't belong
  // together.
  const key = [uid, revision, letter, cursor].join(':')
  assert(record.key === key, 'invalid_cached_page_key')
  const touchedAt = countOf(record.touchedAt || 0, 'invalid_cached_page_timestamp')
  // The checksum is the one field that doesn't reject the record: if it isn't a string, it becomes
  // empty.
  return { key, uid, revision, letter, cursor, rows, firstFuid, lastFuid, hasBefore, hasAfter, serverChecksum: typeof serverChecksum === 'string' ? serverChecksum : '', touchedAt }
}

export function validateStoredContactsManifest(record: unknown): StoredContactsManifest {
  assert(isRecord(record), 'invalid_cached_manifest')
  const total = countOf(record.total, 'invalid_cached_manifest_total')
  const [uid, revision] = [normalizeContactUid(record.uid), normalizeContactRevision(record.revision)]
  assert(uid && revision, 'invalid_cached_manifest_identity')
  const buckets = checkBuckets(record.buckets, total)
  const pageSize = pageLimit(record.pageSize)
  const maxPageSize = pageLimit(record.maxPageSize)
  assert(pageSize <= maxPageSize, 'invalid_cached_manifest_limits')
  // An absent letter has to stay empty, because the normalizer would turn "" into "#" and the list
  // could open at its end.
  const letter = record.activeLetter ? normalizeContactLetter(record.activeLetter) : ''
  // A letter without friends can't be opened, so the first bucket replaces it; without buckets the
  // result is empty.
  const activeLetter = buckets.some(({ l }) => l === letter) ? letter : buckets[0]?.l ?? ''
  const lastVerifiedAt = countOf(record.lastVerifiedAt || 0, 'invalid_cached_manifest_timestamp')
  return { uid, revision, total, buckets, pageSize, maxPageSize, activeLetter, lastVerifiedAt }
}

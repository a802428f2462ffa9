/*
 * Feeds replies and stored records through the validators and expects either the normalized result
 * or the `code` of the error thrown. `window` and `manifest` build a reply that passes, and each
 * rejection case overrides a few of its fields, so the expected code shows which rule fires first.
 * Key and cursor builders are checked the same way through `outcome`. The stored page at the end
 * comes from `createContactPage`, so writing and reading a page are tested against each other.
 */
import { expect, it } from 'vitest'
import { contactPageKey, contactRequestKey, createContactPage, cursorToken, normalizeContactRevision, normalizeContactUid, validateContactsManifest, validateContactsWindow, validateStoredContactPage, validateStoredContactsManifest } from './format'

const row = (u: number, changes = {}) => ({ u, l: 'A', r: `friend ${u}`, a: '', ...changes })
const checksum = 'AB'.repeat(32)

/**
 * The default bounds 3 and 7 belong to the default rows. A case with other rows must change the
 * bounds too, unless a check of the rows, which runs before that of the bounds, is meant to fail.
 */
function window(changes: Record<string, unknown> = {}, rows: unknown = [row(3), row(7)]) {
  return { ok: true, stale: false, revision: '345', l: 'A', rows, first_fuid: 3, last_fuid: 7, has_before: false, has_after: true, checksum, ...changes }
}

/**
 * The buckets add up to the total, 2 + 3 = 5, and the first window has the letter of the first
 * bucket. The count "2" is a string and the revision a number to show that both spellings are
 * accepted.
 */
function manifest(changes: Record<string, unknown> = {}) {
  return { ok: true, stale: false, unchanged: false, revision: 345, total: 5, buckets: [{ l: 'A', c: '2' }, { l: '#', c: 3 }], page_size: 200, max_page_size: 500, first_window: window(), ...changes }
}

/**
 * Turns a thrown error into its code, so that one table can list results and failures alike.
 */
const outcome = (check: () => unknown) => {
  try {
    return check()
  }
  catch (error) {
    return (error as { code: string }).code
  }
}

// "0" has no valid revision because leading zeros are removed and nothing remains. Thirty nines
// are too large for a uid but stay intact as a revision, which is never turned into a number.
it.each([
  [' 0012', 12, '12'],
  [345, 345, '345'],
  ['0', 0, ''],
  ['12abc', 0, ''],
  ['-3', 0, ''],
  [2.5, 0, ''],
  ['9'.repeat(30), 0, '9'.repeat(30)],
])('reads %o as uid %i and revision "%s"', (value, uid, revision) => {
  expect([normalizeContactUid(value), normalizeContactRevision(value)]).toEqual([uid, revision])
})

// A cursor of 0 counts as none, and 2 ** 40 is lowered to the highest cursor. Only two real
// cursors at once are ambiguous.
it.each([
  [() => cursorToken(5), 'a:5'],
  [() => cursorToken(0, 2 ** 40), 'b:2147483647'],
  [() => cursorToken(5, 7), 'ambiguous_contact_cursor'],
  [() => contactPageKey('12', ' 0345', 'a'), '12:345:A:i'],
  [() => contactPageKey(12, 345, '', 1000), '12:345:#:a:1000'],
  [() => contactPageKey(0, 345, 'A'), 'invalid_contact_page_identity'],
  [() => contactRequestKey('manifest', 12, ''), 'manifest:12:cold'],
  [() => contactRequestKey('window', 12, 345, 'A', 0, 0, 200), 'window:12:345:A:i:200'],
  [() => contactRequestKey('window', 12, 345, 'A', 0, 0, 'all'), 'invalid_request_limit'],
])('builds keys and cursors: %s', (build, key) => {
  expect(outcome(build)).toBe(key)
})

it('accepts valid replies and normalizes them', () => {
  // A numeric remark and flags given as digits are valid input; they come out as the string "12"
  // and the number 16.
  const rows = [row(3, { r: 12, f: '16' }), row(7, { f: 0 })]
  expect(validateContactsWindow(window({}, rows), { revision: '0345', letter: 'a', maxRows: 2 })).toMatchObject({
    rows: [{ u: 3, l: 'A', r: '12', a: '', f: 16 }, { u: 7, l: 'A', r: 'friend 7', a: '' }],
    checksum: checksum.toLowerCase(),
  })
  // Absent bounds are read as 0, which is what a window without rows must have.
  expect(validateContactsWindow(window({ first_fuid: undefined, last_fuid: undefined }, []))).toMatchObject({ first_fuid: 0, last_fuid: 0 })
  expect(validateContactsManifest(manifest())).toMatchObject({ revision: '345', buckets: [{ l: 'A', c: 2 }, { l: '#', c: 3 }] })
  expect(validateContactsManifest({ ok: true, stale: false, unchanged: true, revision: '345' })).toMatchObject({ unchanged: true })
  expect(validateContactsManifest(manifest({ total: 0, buckets: [], first_window: null }))).toMatchObject({ total: 0, first_window: null })
})

// The third element replaces the rows; without it the default rows apply. "李" takes 3 bytes in
// UTF-8, so 1366 of them make 4098 bytes and exceed 4096 despite the low number of characters. The
// row with uid 2 ** 31 fails because its bound is lowered to 2 ** 31 - 1 and no longer equals the
// uid.
it.each<[string, Record<string, unknown>, unknown?]>([
  ['gone', { ok: false, error: 'gone', stale: true }],
  ['window_failed', { ok: false }],
  ['invalid_window_stale_flag', { stale: undefined }],
  ['window_revision_mismatch', { revision: '346' }],
  ['window_letter_mismatch', { l: 'B' }],
  ['invalid_window_letter', { l: 'a' }],
  ['window_bounds_mismatch', { last_fuid: 8 }],
  ['window_bounds_mismatch', { last_fuid: 2 ** 31 }, [row(3), row(2 ** 31)]],
  ['invalid_empty_window_bounds', {}, []],
  ['invalid_window_flags', { has_after: 1 }],
  ['invalid_contacts_checksum', { checksum: 'a'.repeat(63) }],
  ['invalid_contact_rows', {}, [row(1), row(2), row(3)]],
  ['invalid_contact_order', {}, [row(7), row(7)]],
  ['invalid_contact_letter', {}, [row(3, { l: 'B' })]],
  ['invalid_contact_uid', {}, [row(0)]],
  ['invalid_contact_remark', {}, [row(3, { r: null })]],
  ['invalid_contact_flags', {}, [row(3, { f: null })]],
  ['invalid_contact_flags', {}, [row(3, { f: 32 })]],
  ['contact_remark_too_large', {}, [row(3, { r: '李'.repeat(1366) })]],
  ['contact_row_too_large', {}, [row(3, { r: 'a'.repeat(4096), a: 'a'.repeat(4096) })]],
])('rejects a window: %s', (code, changes, rows) => {
  expect(outcome(() => validateContactsWindow(window(changes, rows), { revision: '345', letter: 'A', maxRows: 2 }))).toBe(code)
})

// Some cases break several rules and depend on the order of checks: 28 equal buckets are refused
// for their number before their order is looked at.
it.each<[string, Record<string, unknown>]>([
  ['manifest_failed', { ok: 1 }],
  ['invalid_manifest_flags', { unchanged: undefined }],
  ['invalid_manifest_revision', { revision: 0 }],
  ['contacts_total_mismatch', { total: 0 }],
  ['invalid_manifest_page_size', { page_size: 501 }],
  ['invalid_manifest_limits', { page_size: 300, max_page_size: 200 }],
  ['invalid_contacts_bucket_order', { buckets: [{ l: '#', c: 3 }, { l: 'A', c: 2 }] }],
  ['invalid_contacts_bucket_letter', { buckets: [{ l: 'a', c: 5 }] }],
  ['invalid_contacts_buckets', { buckets: Array.from({ length: 28 }, () => ({ l: 'A', c: 1 })) }],
  ['missing_manifest_first_window', { first_window: undefined }],
  ['invalid_empty_manifest_window', { total: 0, buckets: [], first_window: undefined }],
])('rejects a manifest: %s', (code, changes) => {
  expect(outcome(() => validateContactsManifest(manifest(changes)))).toBe(code)
})

const page = createContactPage(12, window(), { afterFuid: 2 })
const stored = { uid: 12, revision: '345', total: 5, buckets: manifest().buckets, pageSize: 200, maxPageSize: 500, activeLetter: 'A', lastVerifiedAt: 9 }

it('accepts stored pages and manifests', () => {
  expect(page).toMatchObject({ key: '12:345:A:a:2', firstFuid: 3, lastFuid: 7, hasBefore: false, hasAfter: true })
  // The detour through JSON stands for storage: the record must survive it unchanged.
  expect(validateStoredContactPage(JSON.parse(JSON.stringify(page)))).toEqual(page)
  // "?" is normalized to "#", which has a bucket. "C" in the next case has none, so the first
  // bucket's letter takes its place.
  expect(validateStoredContactsManifest({ ...stored, activeLetter: '?' })).toMatchObject({ activeLetter: '#' })
  expect(validateStoredContactsManifest({ ...stored, activeLetter: 'c' })).toMatchObject({ activeLetter: 'A', lastVerifiedAt: 9 })
})

// An empty record fails at the total, since that is checked before uid and revision.
it.each<[string, () => unknown]>([
  ['invalid_cached_page_cursor', () => validateStoredContactPage({ ...page, cursor: 'a:007' })],
  ['invalid_cached_page_key', () => validateStoredContactPage({ ...page, key: '12:345:B:a:2' })],
  ['invalid_cached_page_bounds', () => validateStoredContactPage({ ...page, lastFuid: 8 })],
  ['invalid_cached_manifest_total', () => validateStoredContactsManifest({})],
  ['invalid_cached_manifest_identity', () => validateStoredContactsManifest({ ...stored, uid: 0 })],
  ['invalid_limit', () => validateStoredContactsManifest({ ...stored, pageSize: 0 })],
])('rejects stored data: %s', (code, check) => {
  expect(outcome(check)).toBe(code)
})

/*
 * Pins down which source wins when a text size is resolved, and which records are accepted in
 * storage. The first table resolves for member 7 of site 1 unless a row says otherwise; the other
 * tests go through the real storage.
 */
import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import {
  fontSizePreferenceCacheKey,
  readFontSizePreferenceCache,
  resolveFontSizePreference,
  writeFontSizePreferenceCache,
} from './fontSizePreference'

/**
 * A size stored without a member id. It counts for uid 7 because the cached session names the same
 * member, and is ignored in the row with uid 8.
 */
const unnamed = { cachedSession: { member: { uid: 7 } }, legacyClientSet: { textSize: 'lg' } }

// Whether `text_size` is present changes the order. With null, a confirmed "lg" is not used and
// the default "sm" applies, while a waiting "md" wins. An empty string is not null, so even the
// waiting size is passed over.
it.each([
  ['a visitor', { uid: 0, siteDefault: 'lg', accountValue: 'xl' }, 'lg', 'site-default'],
  ['an unknown default', { uid: 0, siteDefault: 'LG' }, 'sm', 'site-default'],
  ['the server knows', { userset: { text_size: 'xl' }, accountValue: 'sm' }, 'xl', 'server'],
  ['the server has none, the phone confirmed one before', { userset: { text_size: null }, accountValue: 'lg' }, 'sm', 'site-default'],
  ['the server has none, one waits', { userset: { text_size: null }, pendingValue: 'md' }, 'md', 'legacy-migration'],
  ['the server has none, an unnamed one is there', { userset: { text_size: null }, ...unnamed }, 'lg', 'legacy-migration'],
  ['the server has nonsense', { userset: { text_size: '' }, pendingValue: 'md' }, 'sm', 'site-default'],
  ['an old server', { userset: {}, accountValue: 'md', ...unnamed }, 'md', 'account-cache'],
  ['an old server, an unnamed size', { userset: {}, ...unnamed }, 'lg', 'legacy-cache'],
  ['an unnamed size of somebody else', { ...unnamed, uid: 8 }, 'sm', 'site-default'],
])('text size, %s', (_, context, value, source) =>
  expect(resolveFontSizePreference({ uniacid: 1, uid: 7, ...context })).toEqual({ value, source }))

// Each record breaks one rule: the version is text, the uid builds another key, or the size is
// unknown.
it.each([
  { version: '1', uniacid: 1, uid: 7, value: 'lg' },
  { version: 1, uniacid: 1, uid: 8, value: 'lg' },
  { version: 1, uniacid: 1, uid: 7, value: 'huge' },
])('removes a stored record that is not valid: %j', (record) => {
  const key = fontSizePreferenceCacheKey(1, 7)
  // Stored directly, because the writer would always set a valid version and matching ids.
  storage.set(key, record)
  expect(readFontSizePreferenceCache(storage, 1, 7)).toBeNull()
  expect(storage.keys()).not.toContain(key)
})

it('stores valid sizes of members only', () => {
  // Uid 0 gives no key, and "LG" fails because sizes are compared exactly, without changing case.
  expect(writeFontSizePreferenceCache(storage, 1, 0, 'lg')).toBe(false)
  expect(writeFontSizePreferenceCache(storage, 1, 7, 'LG')).toBe(false)
  expect(writeFontSizePreferenceCache(storage, 1, 7, 'lg')).toBe(true)
  expect(readFontSizePreferenceCache(storage, 1, 7)?.value).toBe('lg')
})

import type { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'

export const FONT_SIZE_VALUES = ['sm', 'md', 'lg', 'xl'] as const
export const FONT_SIZE_PREFERENCE_VERSION = 1

export type FontSize = typeof FONT_SIZE_VALUES[number]

/** A text size that the phone remembers for one member. */
export interface FontSizePreference {
  version: number
  uniacid: number
  uid: number
  value: FontSize
}

export interface FontSizeResolution {
  value: FontSize
  source: 'server' | 'legacy-migration' | 'account-cache' | 'legacy-cache' | 'site-default'
}

/** All sources from which a member's text size is resolved. */
interface FontSizeContext {
  uniacid?: unknown
  uid?: unknown
  userset?: unknown
  siteDefault?: unknown
  accountValue?: unknown
  pendingValue?: unknown
  cachedSession?: unknown
  legacyClientSet?: unknown
}

type KeyValueStorage = Pick<typeof storage, 'get' | 'set' | 'remove'>

export function normalizeFontSize(value: unknown): FontSize | null {
  return FONT_SIZE_VALUES.find(size => size === value) ?? null
}

/** A server that knows the setting sends the field, with null while the member has no value. */
export function hasFontSizePreferenceField(userset: unknown): userset is { text_size: unknown } {
  return isRecord(userset) && Object.hasOwn(userset, 'text_size')
}

/** One record per member under keys that begin with `prefix`. */
function recordsUnder(prefix: string) {
  function keyOf(uniacid: unknown, uid: unknown): string {
    const [site, member] = [positiveInteger(uniacid), positiveInteger(uid)]
    return site && member ? `${prefix}_${site}_${member}` : ''
  }

  function remove(store: KeyValueStorage, uniacid: unknown, uid: unknown): boolean {
    const key = keyOf(uniacid, uid)
    if (key)
      store.remove(key)
    return key !== ''
  }

  function write(store: KeyValueStorage, uniacid: unknown, uid: unknown, value: unknown): boolean {
    const key = keyOf(uniacid, uid)
    const size = normalizeFontSize(value)
    if (!key || !size)
      return false
    const record: FontSizePreference = {
      version: FONT_SIZE_PREFERENCE_VERSION,
      uniacid: positiveInteger(uniacid),
      uid: positiveInteger(uid),
      value: size,
    }
    store.set(key, record)
    return true
  }

  /** A record that doesn't belong under its key is removed. */
  function read(store: KeyValueStorage, uniacid: unknown, uid: unknown): FontSizePreference | null {
    const key = keyOf(uniacid, uid)
    const stored = key ? store.get<unknown>(key) : undefined
    if (stored === undefined)
      return null
    const value = isRecord(stored) ? normalizeFontSize(stored.value) : null
    if (isRecord(stored) && value && stored.version === FONT_SIZE_PREFERENCE_VERSION && keyOf(stored.uniacid, stored.uid) === key)
      return { version: FONT_SIZE_PREFERENCE_VERSION, uniacid: positiveInteger(uniacid), uid: positiveInteger(uid), value }
    store.remove(key)
    return null
  }

  return { keyOf, read, write, remove }
}

/** The size that the server confirmed last. */
const account = recordsUnder('velmora_font_size_v1')
export const fontSizePreferenceCacheKey = account.keyOf
export const readFontSizePreferenceCache = account.read
export const writeFontSizePreferenceCache = account.write

/** A size that is only on this phone, until it is uploaded. */
const candidate = recordsUnder('velmora_font_size_migration_v1')
export const readFontSizeMigrationCandidate = candidate.read
export const writeFontSizeMigrationCandidate = candidate.write
export const removeFontSizeMigrationCandidate = candidate.remove

/** Earlier versions of the app stored the size without a member id. It belongs to the member of the stored configuration. */
function legacySize({ uid, cachedSession, legacyClientSet }: FontSizeContext): FontSize | null {
  const member = isRecord(cachedSession) && isRecord(cachedSession.member) ? positiveInteger(cachedSession.member.uid) : 0
  if (!member || member !== positiveInteger(uid) || !isRecord(legacyClientSet))
    return null
  return normalizeFontSize(legacyClientSet.textSize)
}

/** The size to upload to a server that has the setting, but no value for the member yet. */
export function legacyFontSizeMigrationValue(context: FontSizeContext = {}): FontSize | null {
  const { uniacid, uid, userset, accountValue, pendingValue } = context
  if (!positiveInteger(uniacid) || !positiveInteger(uid) || !hasFontSizePreferenceField(userset) || userset.text_size !== null)
    return null
  return normalizeFontSize(pendingValue) ?? (normalizeFontSize(accountValue) ? null : legacySize(context))
}

export function resolveFontSizePreference(context: FontSizeContext = {}): FontSizeResolution {
  const { uid, userset, siteDefault, accountValue } = context
  const fallback: FontSizeResolution = { value: normalizeFontSize(siteDefault) ?? 'sm', source: 'site-default' }
  if (!positiveInteger(uid))
    return fallback

  const found = (value: FontSize | null, source: FontSizeResolution['source']) => value && { value, source }
  if (hasFontSizePreferenceField(userset)) {
    return found(normalizeFontSize(userset.text_size), 'server')
      ?? found(legacyFontSizeMigrationValue(context), 'legacy-migration')
      ?? fallback
  }
  return found(normalizeFontSize(accountValue), 'account-cache')
    ?? found(legacySize(context), 'legacy-cache')
    ?? fallback
}

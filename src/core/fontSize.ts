/*
 * Decides which text size the current member sees, and keeps that choice in step between the
 * screen, the phone's storage and the server. The stored values are captured before the storage is
 * cleared, then resolved against the new configuration and shown, and afterwards written back for
 * a member who stays or one who signs out. A size known only to this phone is uploaded, and the
 * server's answer passes through the same confirmation that any accepted size needs. The last
 * resolution and the upload flag are shared by these steps, so an upload happens only after a size
 * has been resolved.
 */
import { storage } from '@/platform/storage'
import { siteConfig } from '@/siteConfig'
import { useRootStore } from '@/store/root'
import { cachereadsync, cachesetsync } from './cache'
import type { AppConfigReply } from './configuration.dto'
import {
  hasFontSizePreferenceField,
  normalizeFontSize,
  readFontSizeMigrationCandidate,
  readFontSizePreferenceCache,
  removeFontSizeMigrationCandidate,
  resolveFontSizePreference,
  writeFontSizeMigrationCandidate,
  writeFontSizePreferenceCache,
  type FontSize,
  type FontSizeResolution,
} from './fontSizePreference'
import { isSuccess } from './replies'
import type { ServerReply } from './reply.dto'
import { post } from './requests'
import { state, type ClientSettings } from './state'
import { CLIENT_SETTINGS_KEY, CONFIGURATION_KEY } from './storageKeys'

const { uniacid } = siteConfig

/** The stored values of a member's text size, read before the storage is cleared. */
export interface FontSizeEvidence {
  uid: number
  cachedSession: Partial<AppConfigReply>
  legacyClientSet: ClientSettings
  accountValue: FontSize | null
  pendingValue: FontSize | null
}

/**
 * Undefined until a size is applied or confirmed. The upload reads its value and source from here.
 */
let resolution: FontSizeResolution | undefined
let migrating = false

/** While true, the settings page doesn't save, so that two requests can't overtake each other. */
export function isFontSizeMigrating(): boolean {
  return migrating
}

export function captureFontSizePreferenceEvidence(record: Partial<AppConfigReply> = {}): FontSizeEvidence {
  // A visitor has uid 0, for which no record key exists, so both remembered sizes are then null.
  const uid = record.member?.uid ?? 0
  return {
    uid,
    cachedSession: cachereadsync<Partial<AppConfigReply>>(CONFIGURATION_KEY, {}),
    legacyClientSet: cachereadsync<ClientSettings>(CLIENT_SETTINGS_KEY, {}),
    accountValue: readFontSizePreferenceCache(storage, uniacid, uid)?.value ?? null,
    pendingValue: readFontSizeMigrationCandidate(storage, uniacid, uid)?.value ?? null,
  }
}

export function applyFontSizePreference(record: AppConfigReply, evidence: FontSizeEvidence): FontSizeResolution {
  // The uid comes from the new record, while `cachedSession` is the configuration stored earlier.
  // A size without a member id counts only if the two name the same member.
  resolution = resolveFontSizePreference({
    ...evidence,
    uniacid,
    uid: record.member?.uid,
    userset: record.userset,
    siteDefault: record.style?.textSize,
  })
  show(resolution.value, evidence.legacyClientSet)
  return resolution
}

function show(textSize: FontSize, settings: ClientSettings) {
  // The other settings are kept and only the size is replaced. The store is told separately.
  state.clientSet = { ...settings, textSize }
  useRootStore().clientTextSize(textSize)
}

/** The current size. It is resolved first when a closed site has prevented the configuration from being applied. */
export function currentFontSize(record: AppConfigReply, evidence: FontSizeEvidence): FontSizeResolution {
  // Once a size is resolved, both arguments are ignored.
  return resolution ?? applyFontSizePreference(record, evidence)
}

/** Writes the member's records again after the storage was cleared. */
export function restoreFontSizeRecords(record: AppConfigReply, evidence: FontSizeEvidence, { value, source }: FontSizeResolution): void {
  const { uid } = record.member
  if (hasFontSizePreferenceField(record.userset)) {
    // A null from the server is refused by the writer, so no account record appears. If the server
    // has null and the phone had "lg", only the candidate "lg" is written, and a later start can
    // still upload it.
    writeFontSizePreferenceCache(storage, uniacid, uid, record.userset.text_size)
    if (source === 'legacy-migration')
      writeFontSizeMigrationCandidate(storage, uniacid, uid, value)
    return
  }
  const isLegacy = source === 'legacy-cache'
  const known = isLegacy || source === 'account-cache' ? value : null
  // Here the server doesn't know the setting. A legacy "lg" is stored as both account value and
  // candidate: the first keeps it visible now, the second lets it be uploaded once the server
  // sends the field with null, when an account value alone would not count. With the site default
  // both values may be null, and then nothing is written.
  writeFontSizePreferenceCache(storage, uniacid, uid, evidence.accountValue ?? known)
  writeFontSizeMigrationCandidate(storage, uniacid, uid, evidence.pendingValue ?? (isLegacy ? value : null))
}

/** Keeps the size of a member who signs out for their next sign-in. */
export function keepFontSizeOf({ uid, accountValue, pendingValue }: FontSizeEvidence): void {
  // Null values and uid 0 are refused by the writers, so a visitor leaves no record.
  writeFontSizePreferenceCache(storage, uniacid, uid, accountValue)
  writeFontSizeMigrationCandidate(storage, uniacid, uid, pendingValue)
}

/** Uploads a size that only this phone has, if the server has none for the member. */
export async function migrateLegacyFontSize({ member, userset }: AppConfigReply): Promise<void> {
  if (migrating || !member.uid || resolution?.source !== 'legacy-migration' || !hasFontSizePreferenceField(userset))
    return
  // Set before the first await, so that a second call returns at the check above.
  migrating = true
  try {
    const reply = await post<ServerReply>('member/setting', {
      setkey: 'text_size',
      setvalue: resolution.value,
      savespset: 'true',
      migrate_if_unset: 'true',
    }, { quiet: true })
    // The size in the reply counts, not the one sent. A rejected or unreadable reply leaves the
    // candidate stored for another attempt. The uid is compared because the member may have
    // changed during the request, and confirming writes under whoever is signed in now.
    if (!isSuccess(reply))
      console.warn('[FontSizePreference] legacy migration rejected', reply)
    else if (!normalizeFontSize(reply.text_size))
      console.warn('[FontSizePreference] legacy migration returned invalid value', reply)
    else if (state.userinfo.uid === member.uid)
      confirmFontSizePreference(reply.text_size)
  }
  catch (error) {
    // The failure ends here, so callers never see a rejection from the upload.
    console.warn('[FontSizePreference] legacy migration failed', error)
  }
  finally {
    migrating = false
  }
}

/** Applies a size that the server has accepted for the current member. */
export function confirmFontSizePreference(size: unknown): boolean {
  const value = normalizeFontSize(size)
  const { uid } = state.userinfo
  // An unknown size or a visitor changes nothing.
  if (!value || !uid)
    return false

  state.userset = { ...state.userset, text_size: value }
  resolution = { value, source: 'server' }
  // Must come before the settings are cached below, since it puts the new size into
  // `state.clientSet`.
  show(value, state.clientSet)
  writeFontSizePreferenceCache(storage, uniacid, uid, value)
  // A candidate left behind would be offered for upload again if the server later sent null.
  removeFontSizeMigrationCandidate(storage, uniacid, uid)
  cachesetsync(CLIENT_SETTINGS_KEY, state.clientSet)
  // The stored configuration carries its own copy of the size, which would otherwise remain the
  // previous one.
  const cached = cachereadsync<AppConfigReply>(CONFIGURATION_KEY)
  if (cached)
    cachesetsync(CONFIGURATION_KEY, { ...cached, userset: { ...cached.userset, text_size: value } })
  return true
}

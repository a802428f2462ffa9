/*
 * Rebuilds the cached configuration from live state, then wipes storage around that record. The
 * text-size evidence is captured before the wipe, since the steps after it still need it.
 */
import { cachereadsync } from './cache'
import type { AppConfigReply } from './configuration.dto'
import { applyFontSizePreference, captureFontSizePreferenceEvidence, keepFontSizeOf } from './fontSize'
import { state } from './state'
import { CONFIGURATION_KEY } from './storageKeys'
import { wipeStorage } from './storageWipe'

/** Clears the phone's caches, except for the current configuration and the member's text size. */
export function cacheclear(): void {
  const cached = cachereadsync<Partial<AppConfigReply>>(CONFIGURATION_KEY, {})
  const evidence = captureFontSizePreferenceEvidence(cached)
  const { system, userinfo: member, style, langs } = state
  // Later keys win: live values replace cached ones, while cached fields such as `userset` carry
  // over.
  const record: AppConfigReply = { ...cached, system, member, style, langs }
  applyFontSizePreference(record, evidence)
  wipeStorage(record, evidence)
  if (!member.uid)
    keepFontSizeOf(evidence)
}

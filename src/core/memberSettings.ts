import { cachereadsync, cacheset } from './cache'
import type { AppConfigReply } from './configuration.dto'
import { applyFontSizePreference, captureFontSizePreferenceEvidence, confirmFontSizePreference } from './fontSize'
import { get } from './requests'
import type { UserSettings } from './session.dto'
import { state } from './state'
import { CONFIGURATION_KEY } from './storageKeys'

/**
 * Loads the member's settings after a sign-in, whose reply has none. Without them the app would sound for a member who
 * has silenced it, and keep the previous member's text size.
 */
export async function loadMemberSettings(): Promise<void> {
  const { uid } = state.userinfo
  showTextSize()
  const reply = await get<AppConfigReply>('appconfig', { v: state.version }, { quiet: true }).catch(() => undefined)
  if (!reply?.userset || reply.member?.uid !== uid || state.userinfo.uid !== uid)
    return
  state.userset = reply.userset
  cacheset(CONFIGURATION_KEY, { ...cachereadsync<AppConfigReply>(CONFIGURATION_KEY), userset: reply.userset })
  // This also stores the size for the member's next sign-in.
  if (!confirmFontSizePreference(reply.userset.text_size))
    showTextSize(reply.userset)
}

function showTextSize(userset?: UserSettings) {
  const { system, style, userinfo: member } = state
  const record: AppConfigReply = { system, style, member, userset }
  applyFontSizePreference(record, captureFontSizePreferenceEvidence(record))
}

import { cachereadsync, cacheset } from './cache'
import { get } from './requests'
import { applyFontSizePreference, captureFontSizePreferenceEvidence, confirmFontSizePreference } from './fontSize'
import type { AppConfigReply } from './configuration.dto'
import type { UserSettings } from './session.dto'
import { state } from './state'
import { CONFIGURATION_KEY } from './storageKeys'

/**
 * A sign-in reply brings no settings. Without them a member who silenced the app would hear it again, and
 * the text size of whoever was here before would stay.
 */
export async function loadMemberSettings(): Promise<void> {
  const { uid } = state.userinfo
  showTextSize()
  const reply = await get<AppConfigReply>('appconfig', { v: state.version }, { quiet: true }).catch(() => undefined)
  if (!reply?.userset || reply.member?.uid !== uid || state.userinfo.uid !== uid)
    return
  state.userset = reply.userset
  cacheset(CONFIGURATION_KEY, { ...cachereadsync<AppConfigReply>(CONFIGURATION_KEY), userset: reply.userset })
  // Kept under the member's name, the size is there at once when they sign in again.
  if (!confirmFontSizePreference(reply.userset.text_size))
    showTextSize(reply.userset)
}

function showTextSize(userset?: UserSettings) {
  const { system, style, userinfo: member } = state
  const record: AppConfigReply = { system, style, member, userset }
  applyFontSizePreference(record, captureFontSizePreferenceEvidence(record))
}

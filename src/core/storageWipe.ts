import { clearKeptFiles } from '@/platform/keptFiles'
import { storage } from '@/platform/storage'
import { cacheKey, cachereadsync, cachesetsync } from './cache'
import type { AppConfigReply } from './configuration.dto'
import { SESSION_ID_KEY } from './credentials'
import { currentFontSize, restoreFontSizeRecords, type FontSizeEvidence } from './fontSize'
import { isKeptOnReload } from './persistentKeys'
import { state } from './state'
import { CLIENT_SETTINGS_KEY, CONFIGURATION_KEY, LOGIN_PROMPT_KEY, TAB_BAR_KEY } from './storageKeys'

/** Keys of a visitor's referrer and invitation, which the sign-in needs. */
const isInvitation = (key: string) => key.startsWith('redirect_') || key === LOGIN_PROMPT_KEY

/**
 * Clears the storage after a change of configuration, since it caches replies of the old one. Drafts and unseen
 * messages stay if the member is the same; a visitor keeps the invitation. Nothing stays of a member who has left.
 */
export function wipeStorage(record: AppConfigReply, evidence: FontSizeEvidence): void {
  const { uid } = record.member
  const owner = cachereadsync<AppConfigReply>(CONFIGURATION_KEY)?.member?.uid
  const stays = (key: string) => uid > 0
    ? key === SESSION_ID_KEY || (owner === uid && isKeptOnReload(key))
    : !owner && isInvitation(key)
  for (const key of storage.keys()) {
    if (!stays(key))
      storage.remove(key)
  }
  if ((owner ?? 0) !== uid)
    beginSession().catch(error => console.warn('The kept files were not removed:', error))
  restoreSystemStorage(record, evidence)
}

async function beginSession() {
  try {
    await storage.beginSession()
  }
  catch (error) {
    console.warn('The storage was not wiped:', error)
    // The files may belong to the session that another tab has begun.
    if (await storage.ofNewSession(cacheKey(CONFIGURATION_KEY)))
      return
  }
  await clearKeptFiles()
}

/** Writes back what the next start needs. */
export function restoreSystemStorage(record: AppConfigReply, evidence: FontSizeEvidence): void {
  const fontSize = currentFontSize(record, evidence)
  storage.set(TAB_BAR_KEY, record.system.runshow?.tabbar ?? [])
  cachesetsync(CONFIGURATION_KEY, record)
  cachesetsync(CLIENT_SETTINGS_KEY, state.clientSet)
  restoreFontSizeRecords(record, evidence, fontSize)
}

/*
 * Checks that a record is a complete configuration and moves it into the shared `state`. Callers
 * run the check first, because applying reads the system, style and member without testing for
 * them. State is replaced before anything else looks at it; then a closed site ends the run with a
 * notice, while an open one signs the member in, applies the font size and announces the result.
 */
import { leaveApp } from '@/platform/device'
import { emit } from '@/platform/events'
import { storage } from '@/platform/storage'
import { showModal } from '@/platform/ui'
import { qamsocket } from '@/qamsocket'
import { mutedIdsKey } from '@/qamsocket/client'
import { isRecord } from '@/shared/values'
import type { AppConfigReply, SystemConfig } from './configuration.dto'
import { applyFontSizePreference, captureFontSizePreferenceEvidence, type FontSizeEvidence } from './fontSize'
import { invalidateFriendRequest } from './friends'
import { dropOnlineTime } from './onlineTime'
import { login } from './session'
import { state, type CoreState } from './state'

declare module '@/platform/events' {
  interface AppEvents {
    /** A configuration has been applied; the payload is the core. */
    CoreInited: CoreState
  }
}

export function isValidSystemSession(record: unknown): record is AppConfigReply {
  if (!isRecord(record) || !isRecord(record.system))
    return false
  const { socket, runshow } = record.system
  // `auditmode` only has to be present, even when falsy: mergeSystem turns a value that isn't a
  // record into `{ status: false }`.
  return Boolean(socket && runshow && 'auditmode' in record.system && record.style && record.member)
}

/**
 * The nested parts are merged one by one, since spreading `next` alone would drop the socket,
 * runshow or client keys that a partial reply leaves out.
 */
function mergeSystem(next: AppConfigReply['system']): SystemConfig {
  const { system } = state
  return {
    ...system,
    ...next,
    socket: { ...system.socket, ...next.socket },
    runshow: { ...system.runshow, ...next.runshow },
    client: { ...system.client, ...next.client },
    auditmode: { ...system.auditmode, ...(isRecord(next.auditmode) ? next.auditmode : { status: false }) },
  }
}

/** Applies a configuration and signs its member in. */
export function applyConfiguration(record: AppConfigReply, evidence?: FontSizeEvidence): void {
  const found = evidence ?? captureFontSizePreferenceEvidence(record)
  const { member } = record
  // Must be compared before `state.userinfo` is replaced below. Two visitors with uid 0 count as
  // the same member.
  const sameMember = member.uid === state.userinfo.uid
  if (!sameMember) {
    invalidateFriendRequest()
    dropOnlineTime()
  }

  state.system = mergeSystem(record.system)
  state.style = { ...record.style, footbg: record.style.navbg }
  state.langs = record.langs ?? state.langs
  state.userinfo = member
  state.inwechat = record.system.inwechat ?? false
  state.userset = record.userset ?? state.userset

  // `inited` stays untouched and no CoreInited follows, but the system is already merged, so the
  // notice can read its `closetext`.
  if (record.system.closesystem) {
    void tellClosed()
    return
  }
  if (member.uid > 0) {
    // Not cached here: the caller stores the whole record, which also has the member's settings.
    login(member, false)
    const muted = storage.get<string[]>(mutedIdsKey(member.uid))
    // With nothing stored, the same member keeps the list in memory, while a different one starts
    // empty instead of inheriting the previous member's.
    qamsocket.mutedIds = muted ?? (sameMember ? qamsocket.mutedIds : [])
  }
  else {
    state.userinfo = { ...member, avatar: state.system.logo }
  }
  applyFontSizePreference(record, found)
  state.inited = true
  emit('CoreInited', state)
}

/**
 * Keeps a second configuration from opening another notice while the first is still showing.
 */
let tellingClosed = false

/** Closes the app. A browser tab that can't be closed reloads instead, and shows the app once the site is open again. */
async function tellClosed() {
  if (tellingClosed)
    return
  tellingClosed = true
  await showModal({ title: '系统维护通知', content: state.system.closetext ?? '', showCancel: false })
  tellingClosed = false
  leaveApp(() => location.reload())
}

import { emit, on } from '@/platform/events'
import { closeCovered } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { initsocket, isConnected } from '@/qamsocket/connection'
import { siteConfig } from '@/siteConfig'
import { useRootStore } from '@/store/root'
import { cachereadsync, cacheset } from './cache'
import { cacheclear } from './cacheClear'
import type { AppConfigReply } from './configuration.dto'
import { SESSION_ID_KEY } from './credentials'
import { endSession } from './endSession'
import { invalidateFriendRequest } from './friends'
import { loadMemberSettings } from './memberSettings'
import { dropOnlineTime } from './onlineTime'
import { clearPendingConversations } from './pendingConversations'
import { toast } from './replies'
import type { SessionUser } from './session.dto'
import { initialState, state } from './state'
import { CONFIGURATION_KEY } from './storageKeys'

declare module '@/platform/events' {
  interface AppEvents {
    userLogin: SessionUser
    /** The server has given the member's session to another device. */
    SessionInvalidated: { message?: unknown }
  }
}

/** ms in which further reports of the ended session are ignored: concurrent requests all get one. */
const INVALIDATION_PAUSE = 3000

let invalidating = false
/** uid of the member whose data the open pages may show */
let lastMember = 0

/** Makes a member the current one, after a sign-in or with a configuration. */
export function login(member: SessionUser, cache = true): boolean {
  if (!member?.uid) {
    toast('Unknown UID')
    return false
  }
  const changed = member.uid !== state.userinfo.uid
  if (changed) {
    invalidateFriendRequest()
    dropOnlineTime()
    state.userset = initialState().userset
  }
  state.userinfo = member
  if (lastMember && lastMember !== member.uid)
    void closeCovered()
  lastMember = member.uid
  if (member.session_id)
    storage.set(SESSION_ID_KEY, member.session_id)
  useRootStore().login(member)
  inituser()
  if (cache)
    cacheMember(member)
  emit('userLogin', member)
  if (changed)
    loadMemberSettings()
  return true
}

/** Keeps the other cached data of the same member, such as the settings. */
function cacheMember(member: SessionUser) {
  const cached = cachereadsync<AppConfigReply>(CONFIGURATION_KEY)
  const { system, style, langs } = state
  cacheset(CONFIGURATION_KEY, { ...(cached?.member?.uid === member.uid ? cached : {}), system, member, style, langs })
}

/** Opens the member's socket unless it is open; false for a visitor. */
export function inituser(): boolean {
  const { userinfo: { uid, usersign }, system: { socket } } = state
  if (!uid)
    return false
  // Each configuration signs the member in again. Reopening the connection each time could lose messages.
  if (usersign && socket && !isConnected(usersign, socket))
    initsocket(usersign, socket)
  return true
}

export function logout(): boolean {
  // First, while the credentials are still known. The phone is signed out even if the request fails.
  endSession()
  invalidateFriendRequest()
  dropOnlineTime()
  clearPendingConversations({ uniacid: siteConfig.uniacid, uid: state.userinfo.uid })
  storage.remove(SESSION_ID_KEY)
  state.userinfo = { uid: 0, groupid: 0, avatar: './static/logo.jpg', token: '' }
  state.userset = initialState().userset
  state.pendingPushPayload = undefined
  qamsocket.stopIncomingRing()
  qamsocket.Logout(state.system.socket.type)
  qamsocket.mutedIds = []
  cacheclear()
  const store = useRootStore()
  store.logout()
  store.setnewmsg(0)
  return true
}

/** Signs the member out and shows why. */
export function handleSessionInvalidated(reply?: { message?: unknown }): void {
  if (invalidating)
    return
  invalidating = true
  setTimeout(() => invalidating = false, INVALIDATION_PAUSE)
  try {
    logout()
  }
  catch (error) {
    console.error('Signing out failed:', error)
  }
  const message = typeof reply?.message === 'string' ? reply.message : ''
  toast(message || '您的账号已在其它设备登录，请重新登录', 'login')
}

on('SessionInvalidated', handleSessionInvalidated)

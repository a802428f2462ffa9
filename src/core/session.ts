import { emit, on } from '@/platform/events'
import { clearKeptFiles } from '@/platform/keptFiles'
import { closeCovered, topPage } from '@/platform/pages'
import { storage, whenSessionEnds } from '@/platform/storage'
import { qamsocket } from '@/qamsocket'
import { initsocket, isConnected } from '@/qamsocket/connection'
import { siteConfig } from '@/siteConfig'
import { useRootStore } from '@/store/root'
import { cacheKey, cachereadsync, cacheset } from './cache'
import { cacheclear } from './cacheClear'
import type { AppConfigReply } from './configuration.dto'
import { SESSION_ID_KEY } from './credentials'
import { endSession } from './endSession'
import { invalidateFriendRequest } from './friends'
import { loadMemberSettings } from './memberSettings'
import { navito } from './navigation'
import { dropOnlineTime } from './onlineTime'
import { relaunch } from './openModes'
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
/** ms for a look at the storage, which a frozen tab may hold */
const LOOK_TIME = 2000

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
  storage.beginSession(true).catch(error => console.warn('The session was not stored:', error))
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

/** Pages that a visitor leaves by signing in. */
const visitorPages = ['pages/index/index', 'pages/auth/index']

/** Goes on as the member who has signed in with another tab of this browser. False if none has signed in or out there. */
async function follow(): Promise<boolean> {
  const stored = await storage.ofNewSession<AppConfigReply>(cacheKey(CONFIGURATION_KEY)).catch(() => undefined)
  if (!stored)
    return false
  const { member } = stored
  const { uid } = state.userinfo
  if (uid && uid !== member.uid)
    logout()
  await storage.followSession()
  if (!member.uid) {
    // This tab may have kept a file before it knew.
    void clearKeptFiles()
    if (uid)
      toast('登录已失效，请重新登录', 'login')
    return true
  }
  const leadsHome = lastMember ? lastMember !== member.uid : visitorPages.includes(topPage()?.path ?? '')
  login(member, false)
  if (leadsHome)
    navito('index/index', {}, relaunch)
  return true
}

let following: Promise<boolean> | undefined
const followOtherTab = () => following ??= follow().catch((error: unknown) => {
  console.error('The session of another tab was not taken over:', error)
  return false
}).finally(() => following = undefined)

whenSessionEnds(followOtherTab)

/** Signs the member out and shows why, unless a session has begun in another tab. */
export async function handleSessionInvalidated(reply?: { message?: unknown }): Promise<void> {
  if (invalidating)
    return
  invalidating = true
  setTimeout(() => invalidating = false, INVALIDATION_PAUSE)
  // The start has just read which session is the present one.
  if (state.inited && await Promise.race([followOtherTab(), new Promise<false>(resolve => setTimeout(resolve, LOOK_TIME, false))]))
    return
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

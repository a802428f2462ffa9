import { appAuthorizations, isOnline, onNetworkChange, onPermissionRequest, type PermissionKind, systemInfo } from '@/platform/device'
import { emit, on } from '@/platform/events'
import { onPushClick, onShareText } from '@/platform/push'
import { qamsocket } from '@/qamsocket'
import { checkSocket } from '@/qamsocket/heartbeat'
import { parseRecord } from '@/shared/values'
import { useRootStore } from '@/store/root'
import { init, initsys } from './configuration'
import { navito } from './navigation'
import { startOnlineHeartbeat, stopOnlineHeartbeat } from './onlineTime'
import { resolvePushTarget } from './pushTarget'
import { rememberReferrer } from './referrer'
import { toast } from './replies'
import { get } from './requests'
import { inituser } from './session'
import { state, type PushPayload } from './state'
import { findArticleLink } from './wechatArticle'

declare module '@/platform/events' {
  interface AppEvents {
    AppShow: void
    NetworkStatusChange: { isConnected: boolean, networkType: string }
    PendingPushPayload: PushPayload
  }
}

/** ms until the app that shared the article has closed and no longer covers this one */
const ARTICLE_DELAY = 1200

let shareArticle: ((url: string) => void) | undefined

/** Called once, when the app has been mounted. Settles when the configuration is there or has failed. */
export async function launch(query: Record<string, string>): Promise<void> {
  readLaunchQuery(query)
  readSystem()
  onPushClick(keepPush)
  onShareText(keepArticle)
  on('QamSocketConnect', sharePendingArticle)
  onPermissionRequest(explainPermission)
  handleServerCommands()
  followNetwork(query.state)
  await init(query.state)
  // `show` runs first, when the member isn't known yet.
  if (state.appshowing)
    startOnlineHeartbeat()
}

function readLaunchQuery(query: Record<string, string>) {
  if (query.debug !== undefined)
    state.debug = query.debug === 'yes'
  rememberReferrer(query)
  // A notification may have started the app.
  keepPush(query.payload)
}

function readSystem() {
  const { osName, ...sizes } = systemInfo()
  state.device = osName
  state.Client = { ...sizes, CustomBar: sizes.statusBarHeight + (osName === 'ios' ? 45 : 50) }
}

/** Stores the target of a tapped push message, which the home page opens once it is ready. */
function keepPush(data: unknown) {
  const payload = parseRecord(data)
  if (!payload || !resolvePushTarget(payload))
    return
  state.pendingPushPayload = payload
  emit('PendingPushPayload', payload)
}

function keepArticle(text: string) {
  const link = findArticleLink(text)
  if (!link)
    return
  state.pendingWxArticleUrl = link
  setTimeout(sharePendingArticle, ARTICLE_DELAY)
}

/** Sets the function that shares an article into a conversation. Articles wait until it is set and a member is signed in. */
export function setArticleSharer(share: (url: string) => void): void {
  shareArticle = share
  sharePendingArticle()
}

function sharePendingArticle() {
  const url = state.pendingWxArticleUrl
  if (!url || !state.userinfo.uid || !shareArticle)
    return
  state.pendingWxArticleUrl = ''
  shareArticle(url)
}

function handleServerCommands() {
  on('SRredirect', ({ page, data, mode }) => navito(page, data, mode ?? 0))
  on('SRmessage', ({ message, redirect, mode }) => toast(message, redirect, mode))
  // The event doesn't say which session has ended; the next request finds out.
  on('SRforce_offline', () => {
    get('sessionping', {}, { quiet: true }).catch(() => {})
  })
}

function followNetwork(launchState?: string) {
  state.networkState = isOnline()
  onNetworkChange((status) => {
    emit('NetworkStatusChange', status)
    state.networkState = status.isConnected
    if (!status.isConnected)
      return
    if (!state.connected)
      // Once there has been a configuration, a member may have signed in.
      initsys(state.inited ? '' : launchState)
    else if (qamsocket.Connected)
      checkSocket()
    else
      inituser()
  })
}

/** The app came to the foreground. */
export function show(): void {
  const { userinfo, system } = state
  const returns = !state.appshowing && userinfo.uid && system.socket.type === 'local'
  state.appshowing = true
  if (returns) {
    qamsocket.heartbeatGuard(userinfo.usersign ?? '')
    checkSocket()
  }
  emit('AppShow')
  startOnlineHeartbeat()
  getAuthorizes()
}

export function hide(): void {
  state.appshowing = false
  stopOnlineHeartbeat()
}

/** Pages show what a permission is for while the phone asks for it. */
function explainPermission(kind: PermissionKind | '') {
  useRootStore().setAuthorize(kind)
  if (!kind)
    getAuthorizes()
}

export async function getAuthorizes(): Promise<void> {
  useRootStore().initPerms(await appAuthorizations())
}

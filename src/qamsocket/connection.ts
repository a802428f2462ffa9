import { url } from '@/core/addresses'
import type { SocketOptions } from '@/core/configuration.dto'
import { toast } from '@/core/replies'
import { get } from '@/core/requests'
import { state } from '@/core/state'
import { renewConnections } from '@/platform/connections'
import { emit } from '@/platform/events'
import { isJsonString, parseRecord } from '@/shared/values'
import { siteConfig } from '@/siteConfig'
import { qamsocket } from '.'
import type { CloseReport, SocketEvent } from './events'
import { heard, heardFirst } from './heartbeat'
import { cancelReconnect, reconnectAfter } from './reconnecting'
import { openEventSocket } from './transports/eventSocket'
import { openMessaging } from './transports/messaging'
import { type SocketFrame, openWebSocket } from './transports/webSocket'

const MAX_RETRIES = 5
const RETRY_DELAY = 2000
const REFUSED_DELAY = 6000
/** ms; without reception an attempt may hang for long after it is back. Each further one leaves a slow line twice the time. */
const OPEN_TIMEOUT = 7000
const MAX_OPEN_TIMEOUT = 60_000
/** close code of a connection that broke or has stopped answering */
const CLOSE_BROKEN = 3019
const CLOSE_KICKED_OUT = 3086
/** seconds; the heartbeat is answered every 15 s, and the server expects a report about once a minute */
const REPORT_INTERVAL = 58
/** ms in which a line that works answers; a slow one may just have kept the last connection from answering in time */
const QUICK = 1000

export function isConnected(userSign: string, { type, server }: SocketOptions): boolean {
  const { Connected, UserSign, options } = qamsocket
  return Connected && UserSign === userSign && options.type === type && options.server === server
}

/** Opens the member's connection and closes any other; false when the configuration is incomplete. */
export function initsocket(userSign = '', options: Partial<SocketOptions> = {}): boolean {
  cancelReconnect()
  const { type, server } = options
  const { usersid } = state.userinfo
  if (!userSign || type == null || server == null || !usersid) {
    console.log('SOCKET配置未完全')
    return false
  }

  closeCurrent()
  if (userSign !== qamsocket.UserSign)
    lastReceived = 0
  qamsocket.UserSign = userSign
  qamsocket.options = { type, server }
  if (type === 'local')
    return openLocal(userSign, { type, server })
  if (type === 'tim')
    return openTim(userSign, server, usersid)
  return openThird(userSign, server)
}

/** Releases the old transport before closing it. Otherwise messages could arrive twice, or for another member. */
function closeCurrent() {
  const { Socket } = qamsocket
  qamsocket.Socket = undefined
  qamsocket.Connected = false
  qamsocket.Heartbeat = false
  qamsocket.heartbeatRelease()
  Socket?.release()
  Socket?.close(1000, 'reopen')
}

function openLocal(userSign: string, options: SocketOptions) {
  qamsocket.SocketType = 'local'
  needsReceipts = false
  try {
    qamsocket.Socket = openWebSocket(options.server, {
      onOpen: () => shakeHands(userSign),
      onFrame: frame => SocketMessage(frame, userSign),
      onError: (error) => {
        qamsocket.Logout('local', CLOSE_BROKEN, error.message)
        emit('QamSocketError', error)
      },
      onClose: (report) => {
        qamsocket.Socket = undefined
        SocketClose(report)
      },
    }, Math.min(OPEN_TIMEOUT * 2 ** state.socketretry, MAX_OPEN_TIMEOUT))
  }
  catch (error) {
    console.error('The socket could not be opened:', error)
    toast('通讯服务连接失败')
    reconnectAfter(REFUSED_DELAY, () => initsocket(userSign, options))
  }
  return true
}

let greetedAt = 0

function shakeHands(userSign: string) {
  greetedAt = Date.now()
  qamsocket.Send({
    Method: 'User/Connect',
    Type: 0,
    Message: `用户${userSign}已连接服务器`,
    fromId: userSign,
    Data: { SiteRoot: state.system.siteroot, Platform: state.platform, UserId: state.userinfo.uid },
  })
  qamsocket.Ready(userSign)
  // Also closes a connection whose handshake is never answered.
  qamsocket.heartbeatGuard(userSign)
}

function openTim(userSign: string, appId: string, userID: string) {
  if (!siteConfig.imSDK) {
    console.error('未安装即时通讯SDK插件')
    return false
  }
  qamsocket.SocketType = 'tim'
  qamsocket.Socket = openMessaging(appId, { userID, userSig: userSign }, {
    onEvent: dispatch,
    onError: error => emit('QamSocketError', error),
    onKickedOut: () => {
      SocketClose({ code: CLOSE_KICKED_OUT, reason: '用户在其它设备上线' })
      checkClient().catch(() => {})
    },
    onReady: () => {
      state.socketisalive = true
      SocketOnline(1)
      qamsocket.Heartbeat = true
      qamsocket.TIMSdkReady()
      emit('QamSocketConnect', { fromId: userSign })
    },
  })
  return true
}

/** The account has signed in on another device. Asks the server whether this one may stay signed in. */
async function checkClient() {
  const { uid } = state.userinfo
  const reply = await get<{ type?: string }>('checkclient')
  if (reply.type === 'success' || state.userinfo.uid !== uid)
    return
  emit('SessionInvalidated', { message: '已在其它设备上登录...' })
}

function openThird(userSign: string, server: string) {
  qamsocket.SocketType = 'third'
  qamsocket.Socket = openEventSocket(server, userSign, () => {
    console.log('SocketConnectSuccess.')
    qamsocket.Ready(userSign)
  })
  return true
}

export function SocketMessage(frame: SocketFrame, userSign = ''): void {
  const { method, type, data } = frame
  heard(method === 'Message/Heartbeat')
  if (method === 'Message/Heartbeat') {
    qamsocket.Heartbeat = true
    qamsocket.Connected = true
    reportOnline()
    return
  }
  if (method === 'User/Connect' && type === 1) {
    needsReceipts = frame.numbered ?? false
    connected(userSign)
  }
  if (data && typeof data === 'object' && 'message' in data && acknowledge(frame))
    dispatch(eventOf(method, data.message))
}

let needsReceipts = false
let lastReceived = 0

/**
 * Acknowledges a message. False when it is a repetition: the server sends a message again if the connection broke
 * before its acknowledgement.
 */
function acknowledge({ id }: SocketFrame): boolean {
  if (!needsReceipts || id === undefined)
    return true
  qamsocket.Send({ Method: 'Message/Received', Type: 0, Message: String(id), data: {} })
  if (id <= lastReceived)
    return false
  lastReceived = id
  return true
}

function connected(userSign: string) {
  qamsocket.Connected = true
  qamsocket.Heartbeat = true
  state.socketisalive = true
  state.socketretry = 0
  const took = Date.now() - greetedAt
  heardFirst(took)
  if (qamsocket.isLineDead && took < QUICK)
    renewConnections(url())
  qamsocket.isLineDead = false
  SocketOnline(1)
  console.log(`客户端${state.userinfo.uid}已上线！`)
  emit('QamSocketConnect', { fromId: userSign })
  qamsocket.heartbeatGuard(userSign)
}

/** Parses a message. Plain text becomes an event whose type is the frame's method. */
function eventOf(method: string | undefined, message: unknown): SocketEvent | undefined {
  const event = parseRecord(message)
  if (event || typeof message !== 'string' || message === 'null' || isJsonString(message))
    return event
  return { type: method, message }
}

function dispatch(event?: SocketEvent) {
  if (!event)
    return
  emit('QamSocketMessage', event)
  qamsocket.Received(event)
}

function reportOnline() {
  const now = Math.floor(Date.now() / 1000)
  if (now - state.onlineTime < REPORT_INTERVAL)
    return
  SocketOnline(1)
  state.onlineTime = now
}

/** Handles a closed connection; true when it will be reopened. */
export function SocketClose(report: CloseReport): boolean {
  const { code } = report
  console.log('Socket连接已断开：', code)
  emit('QamSocketClose', report)
  qamsocket.heartbeatRelease()
  qamsocket.Connected = false
  qamsocket.Heartbeat = false

  if (!state.networkState || code === 1000 || state.socketretry >= MAX_RETRIES) {
    emit('QamSocketDisconnect', report)
    SocketOnline(0)
    if (code !== 1000)
      toast('通讯服务器连接失败')
    return false
  }

  state.socketretry += 1
  console.log(`开始第${state.socketretry}次重新连接`)
  const { UserSign, options } = qamsocket
  reconnectAfter(RETRY_DELAY, () => initsocket(UserSign, options))
  emit('QamSocketRetry', state.socketretry)
  emit('QamSocketDisconnect', report)
  return true
}

/** Reports to the server whether the member is online. A failed report is covered by the next one. */
export function SocketOnline(flag = 0): void {
  if (state.userinfo.uid)
    get('member/offline', { isOnline: flag }, { quiet: true }).catch(() => {})
}

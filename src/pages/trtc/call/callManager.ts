import { core } from '@/core'
import { on } from '@/platform/events'
import { askBeforeRestart } from '@/platform/newBuild'
import { keepAwake } from '@/platform/wakeLock'
import { qamsocket } from '@/qamsocket'
import type { CallSignal } from '@/qamsocket/events.dto'
import { formatDuration } from '@/shared/timeText'
import { onAccountChange } from '@/store/root'
import type { CallRoomInfo } from '@/utils/calls/calls.dto'
import { type CallMode, callSession as state, openCallPage, resetSession } from '@/utils/calls/session'
import { closeMedia, connectMedia, openMedia, preloadCallService, receiveMedia, switches } from './callMedia'
import { captureProblem, isAllowed } from './captureProblem'

interface CallStart {
  mode: CallMode
  chatid: number
  /** where the call was started; for an incoming call the role from the invitation, usually "callin" */
  fp: string
}

/** ms for which a call rings, and ms that connecting or reconnecting may take */
const RING_TIME = 60_000
const CONNECT_TIME = 20_000

const connectionFailed = '连接失败，通话已结束'
/** Origins of outgoing calls: a conversation, or the call page itself. */
const callerOrigins = ['dialog', 'call']
const endTexts = { refuse: '对方已拒绝', busy: '对方正忙' }

let endListener: ((text: string) => void) | undefined
let ticker: ReturnType<typeof setInterval> | undefined
let deadline: ReturnType<typeof setTimeout> | undefined
let releaseWakeLock = () => {}
/** number of the current call; events of earlier ones are ignored */
let serial = 0
/** uid of the member who takes part in the call */
let owner = 0

function endAfter(time: number, text: string) {
  clearTimeout(deadline)
  deadline = setTimeout(end, time, text)
}

/** Starts a call, or loads the one that the other member has started. */
async function start({ mode, chatid, fp }: CallStart) {
  end()
  owner = core.userinfo.uid
  resetSession({
    active: true,
    mode,
    chatid,
    frompage: callerOrigins.includes(fp) ? 'call' : fp,
    client: { voice: true, earpiece: true, camera: mode === 'video' },
    peerMedia: { audio: true, video: mode === 'video' },
  })
  qamsocket.TRTC.connecting = true
  releaseWakeLock = keepAwake()

  const current = serial
  if (state.frompage === 'call') {
    const opened = openDevices()
    // Don't call anybody before the microphone is available.
    if (!await isAllowed(mode))
      await opened
    if (current !== serial)
      return
  }
  const reply = await core.get<CallRoomInfo>(`trtc/${mode}`, { uid: chatid, fp, mode, dialogtype: 'normal' }).catch(() => undefined)
  if (current !== serial) {
    if (!reply?.roomid)
      return
    notifyServer('trtc/leave', reply.roomid)
    // The page of the ended call may still be open and show the name.
    if (!state.active && state.chatid === chatid)
      state.userinfo = reply.userinfo
    return
  }
  if (!reply || core.isServerReply(reply)) {
    end()
    core.report(reply)
    return
  }
  const { roomid, rtcinfo, userinfo, frompage = state.frompage } = reply
  Object.assign(state, { roomid, rtcinfo, userinfo, frompage })
  preloadCallService()
  endAfter(RING_TIME, frompage === 'call' ? '对方无应答' : '对方已取消')
}

/** Returns false if the call has ended, or ends because no microphone is available. */
async function openDevices(): Promise<boolean> {
  const current = serial
  try {
    return await openMedia()
  }
  catch (error) {
    const text = await captureProblem(error, state.mode)
    if (current === serial)
      end(text)
    return false
  }
}

async function answer() {
  const current = serial
  if (!await openDevices())
    return
  const reply = await core.post('trtc/answer', { roomid: state.roomid }, { mask: true })
  if (current !== serial)
    return
  if (core.isSuccess(reply))
    void join()
  else
    core.report(reply)
}

/** Both members take part now, so connect their devices. */
async function join() {
  state.joined = true
  endAfter(CONNECT_TIME, connectionFailed)
  core.get('trtc/joinRoom', { roomid: state.roomid }, { quiet: true }).catch(() => {})
  // The caller's camera may still be starting.
  if (await openDevices())
    connectMedia({ onConnected: connected => connected ? setConnected() : handleConnectionLoss(), onFailed: () => end(state.connected ? '通话已结束' : connectionFailed) })
}

function setConnected() {
  clearTimeout(deadline)
  state.broken = false
  state.connected = true
  state.startTs ||= Date.now()
  ticker ??= setInterval(() => state.duratext = formatDuration((Date.now() - state.startTs) / 1000), 1000)
}

function handleConnectionLoss() {
  if (state.broken || !state.connected)
    return
  state.broken = true
  endAfter(CONNECT_TIME, '网络中断，通话已结束')
}

/** Every call ends here. It works without a network: the request to the server may fail. */
function end(text = '', route: 'trtc/leave' | 'trtc/refuse' = 'trtc/leave') {
  if (!state.active)
    return
  serial++
  const { roomid, minimized } = state
  closeMedia()
  clearInterval(ticker)
  ticker = undefined
  clearTimeout(deadline)
  releaseWakeLock()
  qamsocket.TRTC.connecting = false
  // Keep the name, because the page shows it until it closes.
  Object.assign(state, { active: false, minimized: false, broken: false, localStream: undefined, remoteStream: undefined })
  if (roomid)
    notifyServer(route, roomid)

  const listener = endListener
  endListener = undefined
  if (listener)
    listener(text)
  else if (minimized && text)
    core.toast(text)
}

function notifyServer(route: string, roomid: number) {
  core.post(route, { roomid }, { quiet: true, keepalive: true }).catch(() => {})
}

function isCurrentCall({ roomid, uid }: CallSignal) {
  return state.active && (roomid === state.roomid || uid === state.chatid)
}

function follow(signal: CallSignal) {
  const { mode } = signal
  if (!isCurrentCall(signal))
    return
  if (mode === 'connect')
    return receiveMedia(signal.message)
  const isWaiting = state.frompage === 'call' && !state.joined
  if (mode === 'join') {
    if (!isWaiting)
      return
    const { avatar = state.userinfo.avatar, nickname = state.userinfo.nickname } = signal
    state.userinfo = { ...state.userinfo, avatar, nickname }
    void join()
    if (state.minimized)
      openCallPage()
  }
  else if (mode === 'refuse' || mode === 'busy') {
    end(endTexts[mode])
  }
  // The signal may belong to an earlier call, so a waiting caller ignores it.
  else if (mode === 'dismiss' || (mode === 'leave' && !(isWaiting && state.mode === 'video'))) {
    end(state.joined || state.minimized ? '通话已结束' : '对方已取消')
  }
}

on('SRtrtc', follow)
window.addEventListener('pagehide', () => end())
askBeforeRestart(() => state.active && '通话会结束')
onAccountChange((uid) => {
  if (uid !== owner)
    end()
})

/** Controls the app's single call, whether or not a page shows it. */
export const callManager = {
  state,
  start,
  answer,
  refuse: () => end('已拒绝，通话结束', 'trtc/refuse'),
  end,
  minimize() {
    endListener = undefined
    state.minimized = state.active
  },
  restore() { state.minimized = false },
  /** Sets the listener for the end of the call. It gets the message to show. */
  onEnd(listener: (text: string) => void) { endListener = listener },
  ...switches,
}

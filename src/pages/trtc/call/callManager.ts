import { core } from '@/core'
import { formatDuration } from '@/shared/texts'
import { on } from '@/platform/events'
import { keepAwake } from '@/platform/screen'
import { qamsocket } from '@/qamsocket'
import type { CallSignal } from '@/qamsocket/events.dto'
import { onAccountChange } from '@/store/root'
import { captureProblem, isAllowed } from './captureProblem'
import { closeMedia, connectMedia, openMedia, prepareLine, receiveMedia, switches } from './media'
import type { CallRoomInfo } from '@/utils/calls/calls.dto'
import { type CallMode, callSession as state, openCallPage, resetSession } from '@/utils/calls/session'

interface CallStart {
  mode: CallMode
  chatid: number
  /** where the call comes from: an invitation names the part of whoever was called, "callin" as a rule */
  fp: string
}

/** How long somebody may be rung, and how long a line may take to come up or come back. */
const ringTime = 60_000
const repairTime = 20_000

const failed = '连接失败，通话已结束'
/** A conversation, or the member who opens the page by themselves. */
const callerOrigins = ['dialog', 'call']
const endTexts = { refuse: '对方已拒绝', busy: '对方正忙' }

let endListener: ((text: string) => void) | undefined
let ticker: ReturnType<typeof setInterval> | undefined
let deadline: ReturnType<typeof setTimeout> | undefined
let letSleep = () => {}
/** which call it is: what comes late for an older one is dropped */
let serial = 0
/** whose call it is */
let owner = 0

function endAfter(time: number, text: string) {
  clearTimeout(deadline)
  deadline = setTimeout(end, time, text)
}

/** Begins a call, or looks at the one that the other member has begun. */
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
  letSleep = keepAwake()

  const current = serial
  if (state.frompage === 'call') {
    const opened = openDevices()
    // Nobody is rung by a phone that may not speak.
    if (!await isAllowed(mode))
      await opened
    if (current !== serial)
      return
  }
  const reply = await core.get<CallRoomInfo>(`trtc/${mode}`, { uid: chatid, fp, mode, dialogtype: 'normal' }).catch(() => undefined)
  if (current !== serial) {
    if (!reply?.roomid)
      return
    tellServer('trtc/leave', reply.roomid)
    // Its page may still say why it ended.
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
  prepareLine()
  endAfter(ringTime, frompage === 'call' ? '对方无应答' : '对方已取消')
}

/** False when the call is over, or ends because the phone gives no microphone. */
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

/** Both take part from now on. */
async function join() {
  state.joined = true
  endAfter(repairTime, failed)
  core.get('trtc/joinRoom', { roomid: state.roomid }, { quiet: true }).catch(() => {})
  // The caller's camera may still be opening.
  if (await openDevices())
    connectMedia({ onLine: connected => connected ? setConnected() : loseLine(), onFailed: () => end(state.connected ? '通话已结束' : failed) })
}

function setConnected() {
  clearTimeout(deadline)
  state.broken = false
  state.connected = true
  state.startTs ||= Date.now()
  ticker ??= setInterval(() => state.duratext = formatDuration((Date.now() - state.startTs) / 1000), 1000)
}

function loseLine() {
  if (state.broken || !state.connected)
    return
  state.broken = true
  endAfter(repairTime, '网络中断，通话已结束')
}

/** The one end of a call, whoever ends it and however. It needs no network: the server is told as well as it can be. */
function end(text = '', route: 'trtc/leave' | 'trtc/refuse' = 'trtc/leave') {
  if (!state.active)
    return
  serial++
  const { roomid, minimized } = state
  closeMedia()
  clearInterval(ticker)
  ticker = undefined
  clearTimeout(deadline)
  letSleep()
  qamsocket.TRTC.connecting = false
  // The page shows whom it was with until it has gone.
  Object.assign(state, { active: false, minimized: false, broken: false, localStream: undefined, remoteStream: undefined })
  if (roomid)
    tellServer(route, roomid)

  const listener = endListener
  endListener = undefined
  if (listener)
    listener(text)
  else if (minimized && text)
    core.toast(text)
}

function tellServer(route: string, roomid: number) {
  core.post(route, { roomid }, { quiet: true, keepalive: true }).catch(() => {})
}

function belongsHere({ roomid, uid }: CallSignal) {
  return state.active && (roomid === state.roomid || uid === state.chatid)
}

function follow(signal: CallSignal) {
  const { mode } = signal
  if (!belongsHere(signal))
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
  // A caller who waits may still hear of the end of an earlier call.
  else if (mode === 'dismiss' || (mode === 'leave' && !(isWaiting && state.mode === 'video'))) {
    end(state.joined || state.minimized ? '通话已结束' : '对方已取消')
  }
}

on('SRtrtc', follow)
window.addEventListener('pagehide', () => end())
onAccountChange((uid) => {
  if (uid !== owner)
    end()
})

/** Carries the one call of the app, whether or not a page shows it. */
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
  /** The page that shows the call hears of its end, and with which words. */
  onEnd(listener: (text: string) => void) { endListener = listener },
  ...switches,
}

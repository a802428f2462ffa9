import { core } from '@/core'
import { formatDuration } from '@/core/texts'
import { createCall, type CallMedia, type CallRoom } from '@/platform/call'
import { on } from '@/platform/events'
import { keepAwake } from '@/platform/screen'
import { qamsocket } from '@/qamsocket'
import type { CallSignal } from '@/qamsocket/events'
import { onAccountChange } from '@/store/root'
import { captureProblem } from './captureProblem'
import { createRelay } from './relay'
import { type CallMode, callSession as state, openCallPage, resetSession } from './session'
import type { CallRoomInfo } from './types'

interface CallStart {
  mode: CallMode
  chatid: number
  /** "dialog" for the caller, "callin" for whoever was called */
  fp: string
}

/** How long somebody may be rung, and how long a line may take to come up or come back. */
const ringTime = 60_000
const repairTime = 20_000

const endTexts = { refuse: '对方已拒绝', busy: '对方正忙' }

let room: CallRoom | undefined
let relay = createRelay()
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
    frompage: fp === 'callin' ? fp : 'call',
    client: { voice: true, earpiece: true, camera: mode === 'video' },
    peerMedia: { audio: true, video: mode === 'video' },
  })
  qamsocket.TRTC.connecting = true
  letSleep = keepAwake()

  // Nobody is rung by a phone that can't speak.
  if (state.frompage === 'call' && !await openMedia())
    return
  const current = serial
  const reply = await core.get<CallRoomInfo>(`trtc/${mode}`, { uid: chatid, fp, mode, dialogtype: 'normal' }).catch(() => undefined)
  if (current !== serial) {
    if (reply?.roomid)
      tellServer('trtc/leave', reply.roomid)
    return
  }
  if (!reply || core.isServerReply(reply)) {
    end()
    core.report(reply)
    return
  }
  const { roomid, rtcinfo, userinfo, frompage } = reply
  Object.assign(state, { roomid, rtcinfo, userinfo, frompage })
  endAfter(ringTime, frompage === 'call' ? '对方无应答' : '对方已取消')
}

/** Opens microphone and camera, once in a call. False when the call is over, or ends because they can't be had. */
async function openMedia(): Promise<boolean> {
  if (room)
    return true
  const current = serial
  const isMine = () => current === serial
  relay = createRelay()
  const opened = createCall({
    video: state.mode === 'video',
    get iceServers() { return state.rtcinfo?.iceServers },
    send: relay.send,
    onStream: stream => isMine() && (state.remoteStream = stream),
    onMedia: media => isMine() && noteMedia(media),
    onPeer: present => isMine() && !present && loseLine(),
    onConnected: connected => isMine() && (connected ? setConnected() : loseLine()),
  })
  try {
    await opened.join()
  }
  catch (error) {
    opened.leave()
    const text = await captureProblem(error, state.mode)
    if (isMine())
      end(text)
    return false
  }
  if (!isMine()) {
    opened.leave()
    return false
  }
  room = opened
  state.localStream = opened.localStream
  return true
}

async function answer() {
  const current = serial
  if (!await openMedia())
    return
  const reply = await core.post('trtc/answer', { roomid: state.roomid }, { mask: true })
  if (current !== serial)
    return
  if (core.isSuccess(reply))
    join()
  else
    core.report(reply)
}

/** Both take part from now on. */
function join() {
  state.joined = true
  endAfter(repairTime, '连接失败，通话已结束')
  void relay.flush()
  core.get('trtc/joinRoom', { roomid: state.roomid }, { quiet: true }).catch(() => {})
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

function noteMedia(media: CallMedia) {
  const { audio, video } = state.peerMedia
  if (media.audio !== audio && (state.mode === 'voice' || !media.audio))
    core.toast(media.audio ? '对方已打开麦克风' : '对方已关闭麦克风')
  if (video && !media.video)
    core.toast('对方已关闭摄像头')
  state.peerMedia = media
}

/** The one end of a call, whoever ends it and however. It needs no network: the server is told as well as it can be. */
function end(text = '', route: 'trtc/leave' | 'trtc/refuse' = 'trtc/leave') {
  if (!state.active)
    return
  serial++
  const { roomid, minimized } = state
  const media = room
  room = undefined
  media?.leave()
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

/** The phone's services may send either id as text. */
function belongsHere({ roomid, uid }: CallSignal) {
  return state.active && (String(roomid) === String(state.roomid) || String(uid) === String(state.chatid))
}

function follow(signal: CallSignal) {
  const { mode, uid, avatar = '', nickname = '' } = signal
  if (!belongsHere(signal))
    return
  const isWaiting = state.frompage === 'call' && !state.joined
  if (mode === 'join') {
    if (!isWaiting)
      return
    state.userinfo = { ...state.userinfo, uid: Number(uid), avatar, nickname }
    join()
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
on('SRtrtcrelay', ({ roomid, messages }) => {
  if (roomid === state.roomid)
    messages.forEach(message => room?.receive(message))
})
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

  setMicrophone(on: boolean) {
    room?.setMicrophone(on)
    state.client = { ...state.client, voice: on }
  },
  async setCamera(on: boolean) {
    await room?.setCamera(on)
    state.client = { ...state.client, camera: on }
  },
  switchCamera: () => room?.switchCamera(),
  /** Where a browser leaves the choice to the phone, only the button changes. */
  async setSpeaker(on: boolean) {
    state.client = { ...state.client, earpiece: on }
    await room?.setSpeaker(on)
  },
}

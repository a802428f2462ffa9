/*
 * Holds the media side of one call at a time: devices, connection, and the switches a page uses
 * while talking. `openMedia` makes the room, `connectMedia` then links it to the other member and
 * writes the remote stream and peer state to `callSession`, and `closeMedia` drops it. Signals of
 * a direct connection leave through `send` and come back through `receiveMedia`. Work that
 * outlasts an await compares its own room with `call`, so results of an ended call don't reach the
 * next one.
 */
import { core } from '@/core'
import { type CallConnection, type CallMedia, type CallRoom, createCall } from '@/platform/call'
import { type CallMessage, connectDirectly } from '@/platform/call/direct'
import { enterRoom, loadService } from '@/platform/call/room'
import type { CallSignal } from '@/qamsocket/events.dto'
import { parseRecord } from '@/shared/values'
import { callSession as state } from '@/utils/calls/session'
import { SocketSend } from '@/utils/chat/socketFrames'

interface ConnectionListeners {
  /** `false` while the connection is lost and may return */
  onConnected: (connected: boolean) => void
  onFailed: () => void
}

let call: CallRoom | undefined
/**
 * Shared by overlapping callers: `callManager` asks for the devices when it starts, answers and
 * joins. It is cleared together with `call`, or the next call would get the old result.
 */
let opening: Promise<boolean> | undefined
/**
 * Does nothing until `connectMedia` has made a direct connection, and again after `closeMedia`.
 */
let receive: (message: CallMessage) => void = () => {}

/**
 * Opens microphone and camera, once for each call. Resolves to false if the call has ended in the meantime; rejects if
 * they aren't available.
 */
export function openMedia(): Promise<boolean> {
  // The right side runs only while `opening` is unset, so a repeated request creates no second
  // room.
  return opening ??= open(call = createCall(state.mode === 'video'))
}

async function open(opened: CallRoom): Promise<boolean> {
  try {
    await opened.open()
  }
  catch (error) {
    opened.leave()
    // A newer call may own these variables by now. If they are still ours, clearing them lets the
    // next `openMedia` try again instead of returning the rejected promise.
    if (call === opened)
      call = opening = undefined
    throw error
  }
  // `closeMedia` has already left this room, so its stream must not appear in the state.
  if (call !== opened)
    return false
  state.localStream = opened.localStream
  return true
}

/** Connects both members, through the installation's call service if there is one, otherwise directly. */
export function connectMedia({ onConnected, onFailed }: ConnectionListeners) {
  const connecting = call
  // Wraps a listener so that it falls silent once `call` is no longer the room being connected.
  const ifOpen = <Payload extends unknown[]>(listener: (...payload: Payload) => void) => (...payload: Payload) => {
    if (call === connecting)
      listener(...payload)
  }
  const events = {
    video: state.mode === 'video',
    onStream: ifOpen((stream: MediaStream) => { state.remoteStream = stream }),
    onMedia: ifOpen(updatePeerMedia),
    onConnected: ifOpen(onConnected),
    onFailed: ifOpen(onFailed),
  }
  connecting?.connect((local): CallConnection => {
    const { roomid, rtcinfo } = state
    // With an `sdkAppId` both members meet in a service room named by `roomid`. Otherwise they
    // exchange `CallMessage`s over the socket.
    if (rtcinfo?.sdkAppId) {
      const { sdkAppId, userId, userSig } = rtcinfo
      return enterRoom({ ...events, local, key: { sdkAppId, userId, userSig, roomId: roomid } })
    }
    const connection = connectDirectly({ ...events, local, iceServers: rtcinfo?.iceServers, send })
    receive = connection.receive
    return connection
  })
}

/** Preloads the call service while the phone rings, because its code is large. */
export function preloadCallService() {
  if (state.rtcinfo?.sdkAppId)
    loadService().catch(() => {})
}

function send(message: CallMessage) {
  const { roomid, userinfo: { userID } } = state
  if (userID)
    SocketSend({ type: 'trtc', mode: 'connect', roomid, uid: core.userinfo.uid, message: JSON.stringify(message) } satisfies CallSignal, [userID])
}

export function receiveMedia(text: string | undefined) {
  const message = parseRecord(text) as CallMessage | undefined
  if (message)
    receive(message)
}

export function closeMedia() {
  const closed = call
  // Cleared before `leave`, so events raised while leaving already fail the `ifOpen` check.
  call = opening = undefined
  receive = () => {}
  closed?.leave()
}

function updatePeerMedia(media: CallMedia) {
  const { audio, video } = state.peerMedia
  // A microphone switched off is announced in both modes, but one switched on only in voice calls:
  // in a video call, false to true shows no text.
  if (media.audio !== audio && (state.mode === 'voice' || !media.audio))
    core.toast(media.audio ? '对方已打开麦克风' : '对方已关闭麦克风')
  if (video && !media.video)
    core.toast('对方已关闭摄像头')
  state.peerMedia = media
}

async function changeCamera(change: (call: CallRoom) => Promise<unknown>) {
  const changed = call
  if (!changed)
    return
  try {
    await change(changed)
  }
  finally {
    // Runs after a failure too and reads the real tracks, so the button shows what the camera
    // does. The error still reaches the caller, which tells the member.
    state.client = { ...state.client, camera: changed.localStream.getVideoTracks().length > 0 }
  }
}

export const switches = {
  setMicrophone(on: boolean) {
    call?.setMicrophone(on)
    state.client = { ...state.client, voice: on }
  },
  setCamera: (on: boolean) => changeCamera(call => call.setCamera(on)),
  switchCamera: () => changeCamera(call => call.switchCamera()),
  /** The button changes only when the sound has. Some browsers leave this choice to the phone. */
  async setSpeaker(on: boolean) {
    const changed = call
    const isSwitched = await changed?.setSpeaker(on)
    if (!changed || call !== changed)
      return
    if (isSwitched)
      state.client = { ...state.client, earpiece: on }
    else
      core.toast('当前设备无法切换听筒和扬声器')
  },
}

import { core } from '@/core'
import { createCall, type CallMedia, type CallRoom } from '@/platform/call'
import { on } from '@/platform/events'
import { createRelay } from './relay'
import { callSession as state } from './session'

let room: CallRoom | undefined
let relay = createRelay()

/**
 * Opens microphone and camera, once in a call; with the first word of the other member the line comes up.
 * False when the call has ended meanwhile. Rejects when they can't be had.
 */
export async function openMedia(onLine: (connected: boolean) => void): Promise<boolean> {
  if (room)
    return true
  relay = createRelay()
  const isMine = () => room === opened
  const opened = createCall({
    video: state.mode === 'video',
    get iceServers() { return state.rtcinfo?.iceServers },
    send: relay.send,
    onStream: stream => isMine() && (state.remoteStream = stream),
    onMedia: media => isMine() && noteMedia(media),
    onPeer: present => isMine() && !present && onLine(false),
    onConnected: connected => isMine() && onLine(connected),
  })
  room = opened
  try {
    await opened.join()
  }
  catch (error) {
    opened.leave()
    if (isMine())
      room = undefined
    throw error
  }
  if (isMine())
    state.localStream = opened.localStream
  return isMine()
}

export function closeMedia() {
  const closed = room
  room = undefined
  closed?.leave()
}

/** Sends what has waited for the answer. */
export const startRelay = () => relay.flush()

function noteMedia(media: CallMedia) {
  const { audio, video } = state.peerMedia
  if (media.audio !== audio && (state.mode === 'voice' || !media.audio))
    core.toast(media.audio ? '对方已打开麦克风' : '对方已关闭麦克风')
  if (video && !media.video)
    core.toast('对方已关闭摄像头')
  state.peerMedia = media
}

on('SRtrtcrelay', ({ roomid, messages }) => {
  if (roomid === state.roomid)
    messages.forEach(message => room?.receive(message))
})

export const switches = {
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

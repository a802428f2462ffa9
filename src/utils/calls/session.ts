import { shallowReactive } from 'vue'
import { core } from '@/core'
import type { CallMedia } from '@/platform/call'
import type { CallPeer, RtcInfo } from './calls.dto'

export type CallMode = 'voice' | 'video'

function idleSession() {
  return {
    /** a call is being set up or held */
    active: false,
    /** its page was left, and the floating ball stands for it */
    minimized: false,
    mode: 'voice' as CallMode,
    /** the other member's uid */
    chatid: 0,
    /** 0 until the server has given one */
    roomid: 0,
    /** the member's part: "call" for the caller */
    frompage: 'call',
    /** both take part: the callee has answered */
    joined: false,
    /** they have heard each other; the duration runs */
    connected: false,
    /** the line has been lost and is being repaired */
    broken: false,
    /** milliseconds, 0 before they are connected */
    startTs: 0,
    duratext: '0:01',
    userinfo: { uid: 0, avatar: '', nickname: '加载中...' } as CallPeer,
    rtcinfo: undefined as RtcInfo | undefined,
    /** microphone on, loudspeaker rather than earpiece, camera on */
    client: { voice: true, earpiece: true, camera: false },
    /** the other member's microphone and camera */
    peerMedia: { audio: true, video: false } as CallMedia,
    localStream: undefined as MediaStream | undefined,
    remoteStream: undefined as MediaStream | undefined,
  }
}

export type CallSession = ReturnType<typeof idleSession>

/** The one call that the app can carry. Only the call manager writes to it. */
export const callSession: CallSession = shallowReactive(idleSession())

export function resetSession(next: Partial<CallSession> = {}) {
  Object.assign(callSession, idleSession(), next)
}

/** Shows the running call again. */
export function openCallPage() {
  core.navito(`trtc/${callSession.mode}`, { cid: callSession.chatid, restore: 1 })
}

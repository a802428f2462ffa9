import { shallowReactive } from 'vue'
import { core } from '@/core'
import type { CallMedia } from '@/platform/call'
import type { CallPeer, RtcInfo } from './calls.dto'

export type CallMode = 'voice' | 'video'

function idleSession() {
  return {
    /** a call is being set up or is running */
    active: false,
    /** the call page was left, and the floating ball is shown instead */
    minimized: false,
    mode: 'voice' as CallMode,
    /** the other member's uid */
    chatid: 0,
    /** 0 until the server has given one */
    roomid: 0,
    /** the member's role: "call" for the caller */
    frompage: 'call',
    /** the callee has answered */
    joined: false,
    /** the connection was established, and the duration is running */
    connected: false,
    /** the connection is lost and is being restored */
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

/** The state of the current call; there can be only one. Only the call manager writes to it. */
export const callSession: CallSession = shallowReactive(idleSession())

export function resetSession(next: Partial<CallSession> = {}) {
  Object.assign(callSession, idleSession(), next)
}

/** Opens the page of the running call. */
export function openCallPage() {
  core.navito(`trtc/${callSession.mode}`, { cid: callSession.chatid, restore: 1 })
}

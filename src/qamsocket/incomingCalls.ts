/*
 * Turns a call invitation into ringing, a notification and, unless the call was taken or ended
 * within 800 ms, a call page. The pending call is kept in `client.IncomingCall`: a new invitation
 * fills it and `stopIncomingRing` resets it. The delayed page and the hang-up signal both read it
 * afresh when they run.
 */
import { navito } from '@/core/navigation'
import { post } from '@/core/requests'
import { emit } from '@/platform/events'
import { client } from './client'
import type { IncomingCallInvite } from './events'
import type { CallInvitation, CallSignal } from './events.dto'
import { requestNotification, vibrateLong } from './notifications'
import { startIncomingRing, stopIncomingRing } from './sounds'

/** ms in which the overlay may take the call before its page opens instead */
const OVERLAY_TIMEOUT = 800

export function receiveCall(invitation: CallInvitation) {
  console.log(`接收到实时语音视频邀请：${invitation.mode}`)
  const { uid, roomid, mid } = invitation
  const ringing = client.IncomingCall.payload
  // A second call of the same member replaces their first one.
  if (client.TRTC.connecting || (ringing && ringing.cid !== uid)) {
    // A failed report is dropped, and the return leaves the call that is already ringing
    // untouched.
    post('trtc/busy', { roomid }, { quiet: true }).catch(() => {})
    return
  }

  const invite: IncomingCallInvite = {
    mode: invitation.mode === 'video' ? 'video' : 'voice',
    cid: uid,
    roomid,
    nickname: invitation.nickname || '',
    avatar: invitation.avatar || '',
    frompage: invitation.frompage || 'callin',
    mid,
  }
  client.IncomingCall = { active: true, consumed: false, payload: invite }
  vibrateLong()
  startIncomingRing()
  // The id falls back from the room to `mid` and then to the current time.
  requestNotification({
    messageID: `trtc_${roomid || mid || Date.now()}`,
    title: '来电邀请',
    content: `${invite.nickname || '对方'} 邀请您进行${invite.mode === 'video' ? '视频' : '语音'}通话`,
    extras: { redirect: `/#/pages/trtc/${invite.mode}?cid=${uid}&fp=${invite.frompage}`, id: uid, mode: 'trtcInvite' },
  })
  emit('IncomingCallReceived', invite)
  setTimeout(() => openCallPage(invite), OVERLAY_TIMEOUT)
}

/** Stops the ringing when the caller hangs up. */
export function receiveCallSignal({ mode, roomid, uid }: CallSignal) {
  const { active, payload } = client.IncomingCall
  // Some servers don't name the room in the invitation.
  const isThisCall = payload?.roomid ? payload.roomid === roomid : payload?.cid === uid
  // Stopping also clears the payload, so the waiting timer opens no page for a call that has
  // ended.
  if (active && (mode === 'dismiss' || mode === 'leave') && isThisCall)
    stopIncomingRing()
}

function openCallPage(invite: IncomingCallInvite) {
  const { active, consumed, payload } = client.IncomingCall
  // Compares the object, not the caller: if a member calls again after 500 ms, the first timer
  // finds the second payload at 800 ms and does nothing, and the second one acts at 1300 ms.
  if (active && !consumed && payload === invite)
    navito(`trtc/${invite.mode}`, { cid: invite.cid, fp: invite.frompage })
}

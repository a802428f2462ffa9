import type { CallRoomInfo } from '../../src/utils/calls/calls.dto'
import type { PhoneCall } from '../data/calls'
import type { Member } from '../data/members'
import type { Call, Routes } from '../routing'
import { callNames, endCall, hangUp, hangUpOldCalls, isRinging, signalPeer } from '../chat/calls'
import { openConversation, postingRestriction } from '../chat/conversations'
import { nameFor } from '../chat/messages'
import { phoneCalls } from '../data/calls'
import { hasBlocked } from '../data/relations'
import { siteOf } from '../data/site'
import { Refusal, signedIn, success, text, whole } from '../routing'

/** Servers that help two phones find each other over the internet, as browsers take them. */
const iceServers = JSON.parse(process.env.ORVANE_ICE_SERVERS || '[]') as RTCIceServer[]

function roomInfo({ data }: Call, { id, mode }: PhoneCall, me: Member, peer: Member, frompage: string): CallRoomInfo {
  return {
    title: callNames[mode],
    frompage,
    roomid: id,
    rtcinfo: { mode: 'rtc', userId: me.alias, userSig: '', type: 2, iceServers },
    userinfo: { uid: peer.uid, avatar: peer.avatar, nickname: nameFor(data, me, peer), userID: peer.alias },
    releasedate: siteOf(data).releasedate,
  }
}

/** The room of the call that the other member has begun, or one for a new call. */
function openRoom(call: Call, mode: PhoneCall['mode']): CallRoomInfo {
  const { data, params } = call
  const me = signedIn(call)
  if ((text(params.dialogtype) || 'normal') !== 'normal')
    throw new Refusal('暂不支持多人通话', { redirect: 'back' })
  const place = openConversation(data, me, 'normal', whole(params.uid))
  const peer = place.peer!

  const incoming = data.rows(phoneCalls, { caller: peer.uid, callee: me.uid, mode }).findLast(isRinging)
  if (incoming) {
    data.change(phoneCalls, { id: incoming.id }, { state: 'opened' })
    return roomInfo(call, incoming, me, peer, 'callin')
  }
  if (text(params.fp) === 'callin')
    throw new Refusal('对方已取消', { redirect: 'back' })

  const reason = postingRestriction(data, place)
  if (reason || hasBlocked(data, peer.uid, me.uid))
    throw new Refusal(reason || '对方暂时无法接听', { redirect: 'back' })
  hangUpOldCalls(data, me)
  // A phone that was away would take the end of an old call for that of this one.
  data.outbox.withdraw(me.uid, 'trtc')
  const begun = data.add(phoneCalls, { mode, caller: me.uid, callee: peer.uid, begun: Date.now() })
  data.push(peer.uid, { type: 'trtcinvite', mode, uid: me.uid, roomid: begun.id, nickname: nameFor(data, peer, me), avatar: me.avatar, frompage: 'callin' })
  return roomInfo(call, begun, me, peer, 'call')
}

/** Only its two members know of a call. */
function heldBy(call: Call): { me: Member, held: PhoneCall } {
  const me = signedIn(call)
  const held = call.data.find(phoneCalls, { id: whole(call.params.roomid) })
  if (!held || (held.caller !== me.uid && held.callee !== me.uid))
    throw new Refusal('通话不存在')
  return { me, held }
}

export const routes: Routes = {
  'trtc/voice': call => openRoom(call, 'voice'),
  'trtc/video': call => openRoom(call, 'video'),

  'trtc/answer'(call) {
    const { me, held } = heldBy(call)
    if (held.callee !== me.uid || !isRinging(held))
      throw new Refusal('通话已结束')
    call.data.change(phoneCalls, { id: held.id }, { state: 'talking', answered: Date.now() })
    signalPeer(call.data, held, me, 'join')
    return success('已接听')
  },

  'trtc/refuse'(call) {
    const { me, held } = heldBy(call)
    if (held.callee === me.uid && isRinging(held))
      endCall(call.data, held, me, 'refuse')
    return success('已拒绝')
  },

  /** A phone says so by itself, even of the call that its member has just opened. */
  'trtc/busy'(call) {
    const { me, held } = heldBy(call)
    if (held.callee === me.uid && held.state === 'ringing')
      endCall(call.data, held, me, 'busy')
    return success('已忽略')
  },

  'trtc/joinRoom'(call) {
    heldBy(call)
    return success('已进入')
  },

  'trtc/leave'(call) {
    const { me, held } = heldBy(call)
    hangUp(call.data, held, me)
    return success('通话已结束')
  },
}

import type { CallRoomInfo } from '../../src/utils/calls/calls.dto'
import type { PhoneCall } from '../data/calls'
import { phoneCalls } from '../data/calls'
import type { Member } from '../data/members'
import { hasBlocked } from '../data/relations'
import { siteOf } from '../data/site'
import type { Call } from '../routing'
import { Refusal, signedIn, text, whole } from '../routing'
import { callNames, hangUpOldCalls, isRinging } from './calls'
import { openConversation, postingRestriction } from './conversations'
import { nameFor } from './messages'

/** STUN and TURN servers in the form that `RTCPeerConnection` takes. */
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

/** Answers the call that the other member has started, or starts a new one. */
export function openCallRoom(call: Call, mode: PhoneCall['mode']): CallRoomInfo {
  const { data, params } = call
  const me = signedIn(call)
  if ((text(params.dialogtype) || 'normal') !== 'normal')
    throw new Refusal('暂不支持多人通话', { redirect: 'back' })
  const conversation = openConversation(data, me, 'normal', whole(params.uid))
  const peer = conversation.peer!

  const incoming = data.rows(phoneCalls, { caller: peer.uid, callee: me.uid, mode }).findLast(isRinging)
  if (incoming) {
    data.change(phoneCalls, { id: incoming.id }, { state: 'opened' })
    return roomInfo(call, incoming, me, peer, 'callin')
  }
  if (text(params.fp) === 'callin')
    throw new Refusal('对方已取消', { redirect: 'back' })

  const reason = postingRestriction(data, conversation)
  if (reason || hasBlocked(data, peer.uid, me.uid))
    throw new Refusal(reason || '对方暂时无法接听', { redirect: 'back' })
  hangUpOldCalls(data, me)
  // An event of an old call that the phone has yet to receive would end this one.
  data.outbox.withdraw(me.uid, 'trtc')
  const phoneCall = data.add(phoneCalls, { mode, caller: me.uid, callee: peer.uid, startedAt: Date.now() })
  data.push(peer.uid, { type: 'trtcinvite', mode, uid: me.uid, roomid: phoneCall.id, nickname: nameFor(data, peer, me), avatar: me.avatar, frompage: 'callin' })
  return roomInfo(call, phoneCall, me, peer, 'call')
}

/** The phone call that a request names, for its two members. */
export function ownCall(call: Call): { me: Member, phoneCall: PhoneCall } {
  const me = signedIn(call)
  const phoneCall = call.data.find(phoneCalls, { id: whole(call.params.roomid) })
  if (!phoneCall || (phoneCall.caller !== me.uid && phoneCall.callee !== me.uid))
    throw new Refusal('通话不存在')
  return { me, phoneCall }
}

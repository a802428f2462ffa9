import { and, eq, ne, or } from 'drizzle-orm'
import type { CallSignal } from '../../src/qamsocket/events.dto'
import { kinds } from '../../src/shared/chat'
import { formatDuration } from '../../src/shared/timeText'
import type { Data } from '../base/database'
import type { SocketEvent } from '../base/outbox'
import type { PhoneCall } from '../data/calls'
import { phoneCalls } from '../data/calls'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import { text, whole } from '../routing'
import { openConversation } from './conversations'
import { nameFor, sendMessage, sendSilently } from './messages'

export const callNames = { voice: '语音通话', video: '视频通话' }

/** ms after which a call no longer rings. Phones give up after a minute themselves, unless their browser was killed. */
const RINGING_TIMEOUT = 65_000

/** ms that a caller's phone may be disconnected before the call ends */
const RECONNECT_TIMEOUT = 10_000

export const isRinging = ({ state, startedAt }: PhoneCall) => (state === 'ringing' || state === 'opened') && startedAt > Date.now() - RINGING_TIMEOUT

const peerUidOf = ({ caller, callee }: PhoneCall, { uid }: Member) => uid === caller ? callee : caller

/** Notifies the other member of the call about an action of this one. */
export function signalPeer(data: Data, phoneCall: PhoneCall, me: Member, mode: CallSignal['mode']) {
  const peer = findMember(data, peerUidOf(phoneCall, me))
  if (peer)
    data.push(peer.uid, { type: 'trtc', roomid: phoneCall.id, uid: me.uid, mode, avatar: me.avatar, nickname: nameFor(data, peer, me) } satisfies CallSignal)
}

/** Relays connection data (WebRTC offers, answers and candidates), only between the two members of an active call. */
export function relayCallSignal(data: Data, from: number, to: number, { roomid, message }: SocketEvent) {
  const phoneCall = data.find(phoneCalls, { id: whole(roomid), state: 'talking' })
  if (phoneCall && from !== to && [phoneCall.caller, phoneCall.callee].every(uid => uid === from || uid === to))
    data.signal(to, { type: 'trtc', mode: 'connect', roomid: phoneCall.id, uid: from, message: text(message) } satisfies CallSignal)
}

const outcomes = { dismiss: '已取消', refuse: '已拒绝', busy: '忙线未接听' }

/** ms after which a phone refuses a call that nobody has answered */
const UNANSWERED_AFTER = 30_000

/** Ends a call and adds its outcome to the chat, as an unread message only if the callee missed the call. */
export function endCall(data: Data, phoneCall: PhoneCall, me: Member, mode: 'leave' | 'dismiss' | 'refuse' | 'busy') {
  data.change(phoneCalls, { id: phoneCall.id }, { state: 'over' })
  signalPeer(data, phoneCall, me, mode)
  data.outbox.withdraw(phoneCall.callee, 'trtcinvite')

  const caller = findMember(data, phoneCall.caller)
  if (!caller)
    return
  const title = callNames[phoneCall.mode]
  const isUnanswered = mode === 'refuse' && phoneCall.state === 'ringing' && Date.now() - phoneCall.startedAt >= UNANSWERED_AFTER
  const desc = mode === 'leave' ? `通话时长 ${formatDuration((Date.now() - phoneCall.answered) / 1000)}` : isUnanswered ? '未接听' : outcomes[mode]
  const message = {
    highmode: kinds.linkCard,
    message: '',
    special: { type: 'shareinfo', value: { style: 'link', title, desc, page: `trtc/${phoneCall.mode}` }, simpleContent: `[${title}] ${desc}` },
  }
  const conversation = openConversation(data, caller, 'normal', phoneCall.callee)
  const isMissed = isUnanswered || mode === 'dismiss' || mode === 'busy'
  if (isMissed)
    sendMessage(data, conversation, message)
  else
    sendSilently(data, conversation, message)
  // Members who got no "dialog" event reload the chat to see the new message.
  for (const uid of isMissed ? [phoneCall.caller] : [phoneCall.caller, phoneCall.callee])
    data.signal(uid, { type: 'redialog' })
}

/** Ends a call in any state. */
export function hangUp(data: Data, phoneCall: PhoneCall, me: Member) {
  if (phoneCall.state === 'talking')
    endCall(data, phoneCall, me, 'leave')
  else if (phoneCall.state !== 'over')
    endCall(data, phoneCall, me, me.uid === phoneCall.caller ? 'dismiss' : 'refuse')
}

/** Ends calls that a closed browser has left open: a member has one call at a time. */
export function hangUpOldCalls(data: Data, me: Member) {
  const isMine = or(eq(phoneCalls.caller, me.uid), and(eq(phoneCalls.callee, me.uid), eq(phoneCalls.state, 'talking')))
  for (const phoneCall of data.db.select().from(phoneCalls).where(and(isMine, ne(phoneCalls.state, 'over'))).all())
    hangUp(data, phoneCall, me)
}

/** Ends the ringing calls of a caller who has disconnected and doesn't reconnect in time, e.g. because the app was killed. */
export function hangUpIfGone(data: Data, uid: number) {
  setTimeout(() => {
    const me = findMember(data, uid)
    if (me && !data.isOnline(uid))
      void data.inBackground('Hanging up', () => data.rows(phoneCalls, { caller: uid }).filter(isRinging).forEach(phoneCall => hangUp(data, phoneCall, me)))
  }, RECONNECT_TIMEOUT).unref()
}

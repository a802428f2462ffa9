import type { CallSignal } from '../../src/qamsocket/events.dto'
import type { Data } from '../base/database'
import type { SocketEvent } from '../base/outbox'
import type { PhoneCall } from '../data/calls'
import type { Member } from '../data/members'
import { and, eq, ne, or } from 'drizzle-orm'
import { kinds } from '../../src/shared/chat'
import { formatDuration } from '../../src/shared/texts'
import { phoneCalls } from '../data/calls'
import { findMember } from '../data/members'
import { text, whole } from '../routing'
import { enter } from './conversations'
import { nameFor, note, say } from './messages'

export const callNames = { voice: '语音通话', video: '视频通话' }

/** Phones give up after a minute; a caller whose browser was killed never says so. */
const LONGEST_RINGING = 65_000

/** How long a caller's phone may be without a connection before the ringing ends. */
const LONGEST_ABSENCE = 10_000

export const isWaiting = ({ state, begun }: PhoneCall) => (state === 'ringing' || state === 'opened') && begun > Date.now() - LONGEST_RINGING

export const otherOf = ({ caller, callee }: PhoneCall, { uid }: Member) => uid === caller ? callee : caller

/** Tells the other member what this one did. */
export function signal(data: Data, held: PhoneCall, me: Member, mode: CallSignal['mode']) {
  const peer = findMember(data, otherOf(held, me))
  if (peer)
    data.push(peer.uid, { type: 'trtc', roomid: held.id, uid: me.uid, mode, avatar: me.avatar, nickname: nameFor(data, peer, me) } satisfies CallSignal)
}

/** What two phones tell each other to find a way passes only between the members of a running call. */
export function connectPhones(data: Data, from: number, to: number, { roomid, message }: SocketEvent) {
  const held = data.find(phoneCalls, { id: whole(roomid), state: 'talking' })
  if (held && from !== to && [held.caller, held.callee].every(uid => uid === from || uid === to))
    data.signal(to, { type: 'trtc', mode: 'connect', roomid: held.id, uid: from, message: text(message) } satisfies CallSignal)
}

const outcomes = { dismiss: '已取消', refuse: '已拒绝', busy: '忙线未接听' }

/** After so long a phone that nobody touches refuses by itself. */
const PATIENCE = 30_000

/** Ends a call once. What it came to stands in the chat, and only a call that its callee missed is news. */
export function endCall(data: Data, held: PhoneCall, me: Member, mode: 'leave' | 'dismiss' | 'refuse' | 'busy') {
  data.change(phoneCalls, { id: held.id }, { state: 'over' })
  signal(data, held, me, mode)
  data.outbox.withdraw(held.callee, 'trtcinvite')

  const caller = findMember(data, held.caller)
  if (!caller)
    return
  const title = callNames[held.mode]
  const isUnheard = mode === 'refuse' && held.state === 'ringing' && Date.now() - held.begun >= PATIENCE
  const desc = mode === 'leave' ? `通话时长 ${formatDuration((Date.now() - held.answered) / 1000)}` : isUnheard ? '未接听' : outcomes[mode]
  const line = {
    highmode: kinds.linkCard,
    message: '',
    special: { type: 'shareinfo', value: { style: 'link', title, desc, page: `trtc/${held.mode}` }, simpleContent: `[${title}] ${desc}` },
  }
  const place = enter(data, caller, 'normal', held.callee)
  const isMissed = isUnheard || mode === 'dismiss' || mode === 'busy'
  if (isMissed)
    say(data, place, line)
  else
    note(data, place, line)
  // Whoever isn't told of the line has yet to see it.
  for (const uid of isMissed ? [held.caller] : [held.caller, held.callee])
    data.signal(uid, { type: 'redialog' })
}

/** Hangs up, whatever the call has come to. */
export function leaveCall(data: Data, held: PhoneCall, me: Member) {
  if (held.state === 'talking')
    endCall(data, held, me, 'leave')
  else if (held.state !== 'over')
    endCall(data, held, me, me.uid === held.caller ? 'dismiss' : 'refuse')
}

/** A member has one call at a time: what a closed browser left behind ends with the next one. */
export function leaveOldCalls(data: Data, me: Member) {
  const isMine = or(eq(phoneCalls.caller, me.uid), and(eq(phoneCalls.callee, me.uid), eq(phoneCalls.state, 'talking')))
  for (const held of data.db.select().from(phoneCalls).where(and(isMine, ne(phoneCalls.state, 'over'))).all())
    leaveCall(data, held, me)
}

/** A phone that was killed doesn't hang up. */
export function watchCaller(data: Data, uid: number) {
  setTimeout(() => {
    const me = findMember(data, uid)
    if (me && !data.isOnline(uid))
      void data.inBackground('Hanging up', () => data.rows(phoneCalls, { caller: uid }).filter(isWaiting).forEach(held => leaveCall(data, held, me)))
  }, LONGEST_ABSENCE).unref()
}

/*
 * Feeds sample server events to the socket client's `Received` and checks what follows: emitted
 * app events, sound, vibration, cached data, requests and page changes. Requests, navigation,
 * audio and vibration are mocked, while state, cache and the event bus are real. The signed-in
 * member has uid 7, which is why the cache keys used here end in 7. Listeners have to be attached
 * before the event is received, because they record only what is emitted afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { cachereadsync, cachesetsync } from '@/core/cache'
import { navito } from '@/core/navigation'
import { hasPendingConversations, pendingConversationContext } from '@/core/pendingConversations'
import { get, post } from '@/core/requests'
import { initialState, state } from '@/core/state'
import { vibrate } from '@/platform/device'
import { type AppEvents, on } from '@/platform/events'
import { storage } from '@/platform/storage'
import { qamsocket } from '.'

/**
 * Vitest moves `vi.mock` calls above the imports, so a spy used in a factory must come from
 * `vi.hoisted`; a plain constant would not be initialised yet.
 */
const notice = vi.hoisted(() => ({ play: vi.fn() }))
vi.mock('@/platform/audio', () => ({ createPlayer: () => ({ src: '', stop: vi.fn(), ...notice }) }))
// Only `vibrate` is replaced; the rest of the module stays real.
vi.mock('@/platform/device', async original => ({ ...await original<object>(), vibrate: vi.fn() }))
vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))
vi.mock('@/core/navigation', async original => ({ ...await original<object>(), navito: vi.fn() }))

const stops: (() => void)[] = []

/**
 * Returns a live array that fills as events arrive. Events without a payload add `undefined`, so
 * its length still counts them.
 */
function heard<K extends keyof AppEvents>(event: K) {
  const payloads: AppEvents[K][] = []
  stops.push(on(event, payload => payloads.push(payload)))
  return payloads
}

/**
 * Belongs to conversation "normal5". Tests pass a copy, because `Received` attaches the pending
 * record to the object it is given.
 */
const message = { type: 'dialog', dialogtype: 'normal', dialogid: 5, mid: 90, title: 'Mei', spct: 'hi' }

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  notice.play.mockClear()
  // Resolving to false means that the phone reports a failed vibration; the 2.5 s test depends on
  // it.
  vi.mocked(vibrate).mockReset().mockResolvedValue(false)
  vi.mocked(get).mockReset().mockResolvedValue({ data: [], totals: 0 })
  vi.mocked(post).mockReset().mockResolvedValue({})
  vi.mocked(navito).mockReset()
  storage.clear()
  Object.assign(state, initialState(), { userinfo: { ...initialState().userinfo, uid: 7 } })
  // The client is one object shared by all the tests, so the fields that they change are put back
  // here.
  Object.assign(qamsocket, { ChatId: '', mutedIds: [], Playing: false, Vibrating: false, TRTC: { connecting: false }, IncomingCall: { active: false, consumed: false } })
})

// Listeners go first, so that timers run out below no longer reach them. The timers must be run
// while they are still fake; otherwise delayed work of one test, such as opening the call page,
// would be lost or leak.
afterEach(() => {
  stops.splice(0).forEach(stop => stop())
  vi.runAllTimers()
  vi.useRealTimers()
})

// The second column is the client state before the message. An open or muted conversation silences
// everything, whereas `Playing` and `Vibrating` each suppress only their own signal.
it.each([
  ['a new message', {}, { sounds: 1, vibrations: 1, notifications: 1 }],
  ['the open conversation', { ChatId: 'normal5' }, { sounds: 0, vibrations: 0, notifications: 0 }],
  ['a muted conversation', { mutedIds: ['normal5'] }, { sounds: 0, vibrations: 0, notifications: 0 }],
  ['while something sounds', { Playing: true }, { sounds: 0, vibrations: 1, notifications: 1 }],
  ['just after a vibration', { Vibrating: true }, { sounds: 1, vibrations: 0, notifications: 1 }],
])('announces %s', (_, client, { sounds, vibrations, notifications }) => {
  Object.assign(qamsocket, client)
  const requests = heard('addNotification')
  const events = heard('SRdialog')
  qamsocket.Received({ ...message })
  expect(notice.play).toHaveBeenCalledTimes(sounds)
  expect(vibrate).toHaveBeenCalledTimes(vibrations)
  expect(requests).toHaveLength(notifications)
  // Silenced messages are recorded as pending too, since recording doesn't depend on the
  // announcement.
  expect(hasPendingConversations(pendingConversationContext())).toBe(true)
  // Only the open conversation adds nothing to the unread count; a muted one still adds 1.
  expect(events[0]?.__pendingConversationRecord?.entry?.unreadDelta).toBe('ChatId' in client ? 0 : 1)
  // Spreading copies enumerable properties only, so this equality shows that the attached record
  // stays out of copies.
  expect({ ...events[0] }).toEqual(message)
})

it('vibrates again after 2.5 s, even if the phone has reported a failure', () => {
  qamsocket.Received({ ...message })
  // Arrives at the same fake time as the first message, so it must not vibrate again.
  qamsocket.Received({ ...message, mid: 91 })
  expect(vibrate).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(2500)
  qamsocket.Received({ ...message, mid: 92 })
  expect(vibrate).toHaveBeenCalledTimes(2)
})

it('requests a notification with the text and link of the conversation', () => {
  state.device = 'ios'
  const requests = heard('addNotification')
  // The changed type shows up twice in the result: "type=group" in the link and "groupChat" as the
  // mode.
  qamsocket.Received({ ...message, dialogtype: 'group' })
  expect(requests).toEqual([{
    messageID: 90,
    title: 'Mei',
    content: 'hi',
    extras: { redirect: '/#/pages/dialog/index?cid=5&type=group', id: 5, mode: 'groupChat' },
    sound: 'sound.caf',
  }])
})

it('emits events of any type except heartbeats', () => {
  const payments = heard('SRpayresult')
  const beats = heard('SRMessage/Heartbeat')
  qamsocket.Received({ type: 'payresult', tid: '20260101080000000002' })
  qamsocket.Received({ type: 'Message/Heartbeat' })
  // Has no type to build an event name from, and must be ignored without an error.
  qamsocket.Received({ message: 'without a type' })
  expect(payments).toEqual([{ type: 'payresult', tid: '20260101080000000002' }])
  expect(beats).toEqual([])
})

it('discards the cached friends when the server reports a change', () => {
  cachesetsync('CoreFriends7', { uids: [1] })
  state.userFriendUids = [1]
  const changes = heard('SyncFriendList')
  qamsocket.Received({ type: 'friend.contacts.changed' })
  // The event carries neither revision nor peer, so the handler's defaults '' and 0 are expected.
  expect(changes).toEqual([{ reason: 'friend.contacts.changed', revision: '', peer: 0 }])
  expect(cachereadsync('CoreFriends7')).toBeNull()
  expect(state.userFriendUids).toEqual([])
})

/**
 * The action "reject" has to become the status "rejected", and the type "phone" is expected
 * although the request names none.
 */
const exchange = { id: 3, highmode: 10, url: 'x', message: '{"type":"contact_exchange_request","action":"reject"}' }
const card = { type: 'contact_exchange_request', value: expect.objectContaining({ status: 'rejected', exchange_type: 'phone' }) }

// In the first case message 3 is replaced in place and keeps the nickname that the server's copy
// lacks, while message 4 is untouched. In the second nothing is stored, so id 3 becomes both the
// first and the last id.
it.each([
  ['replaces the message', { lastid: 4, firstid: 3, message: [{ id: 3, nickname: 'Mei' }, { id: 4 }], title: 'T' }, { lastid: 4, firstid: 3, title: 'T', message: [{ id: 3, nickname: 'Mei', url: '', special: card }, { id: 4 }] }],
  ['starts a copy', undefined, { lastid: 3, firstid: 3, title: '', hasRemain: false, message: [{ id: 3, special: card }] }],
])('a changed contact exchange %s of the stored conversation', (_, stored, expected) => {
  cachesetsync('normal_5_7', stored)
  const changes = heard('ContactStatusUpdated')
  qamsocket.Received({ type: 'updatemessage', dialogtype: 'normal', dialogid: 5, mid: 3, raw: exchange })
  expect(cachereadsync('normal_5_7')).toMatchObject(expected)
  expect(changes).toHaveLength(1)
})

const call = { type: 'trtcinvite', mode: 'audio', uid: 5, roomid: 12, nickname: 'Mei' }

it.each([
  ['opens its page when no overlay takes it', false, 1],
  ['leaves it to the overlay that takes it', true, 0],
])('an incoming call rings and %s', (_, taken, opened) => {
  const invites = heard('IncomingCallReceived')
  qamsocket.Received(call)
  // The invitation is translated on the way: mode "audio" becomes "voice", and the caller's `uid`
  // becomes `cid`.
  expect(invites).toEqual([expect.objectContaining({ mode: 'voice', cid: 5, roomid: 12, frompage: 'callin' })])
  expect(notice.play).toHaveBeenCalledOnce()
  // Set after the invitation was emitted, as an overlay would do; the page may open only if this
  // is still false when the delay ends.
  qamsocket.IncomingCall.consumed = taken
  vi.advanceTimersByTime(800)
  expect(navito).toHaveBeenCalledTimes(opened)
})

it('stops ringing when the caller gives up, and not for the end of another call', () => {
  const ends = heard('IncomingCallEnded')
  qamsocket.Received(call)
  // Room 11 is not the ringing room 12, so the ringing goes on.
  qamsocket.Received({ type: 'trtc', mode: 'dismiss', roomid: 11, uid: 5 })
  expect(ends).toHaveLength(0)
  // The room number as a string must match the number 12 of the invitation.
  qamsocket.Received({ type: 'trtc', mode: 'dismiss', roomid: '12', uid: 5 })
  expect(ends).toHaveLength(1)
  expect(qamsocket.IncomingCall.active).toBe(false)
})

// Two ways to be occupied: a call being connected, or a ringing invitation from member 6 in room
// 11.
it.each([
  ['a call', () => qamsocket.TRTC.connecting = true],
  ['another one\'s ringing', () => qamsocket.Received({ ...call, uid: 6, roomid: 11 })],
])('answers a call during %s with busy', (_, begin) => {
  begin()
  // Subscribed only after `begin`, so that the first caller's invitation isn't counted.
  const invites = heard('IncomingCallReceived')
  qamsocket.Received(call)
  expect(post).toHaveBeenCalledWith('trtc/busy', { roomid: 12 }, expect.anything())
  expect(invites).toEqual([])
})

// @vitest-environment node
import { beforeEach, expect, it, vi } from 'vitest'
import type { CallRoomInfo } from '../../src/utils/calls/calls.dto'
import type { OrvaneServer } from '../app'
import { phoneCalls } from '../data/calls'
import { blocks } from '../data/relations'
import { type Phone, phone, start } from '../testing'
import { hangUpIfGone, relayCallSignal } from './calls'

/**
 * Filled again before each test. Tables passed to it.each are built before that happens, so their
 * rows hold functions such as () => lin instead of the phones themselves.
 */
let app: OrvaneServer
let lin: Phone
let chen: Phone
let amy: Phone

beforeEach(() => {
  // The numbers are member ids: lin is 1, chen is 2 and amy is 3.
  [app, lin, chen, amy] = start(1, 2, 3)
})

const startCall = (from = lin, uid = 2) => from.get<CallRoomInfo>('trtc.voice', { uid, fp: 'dialog', mode: 'voice' })
/**
 * The default type leaves out "trtcinvite", so a phone that has only been rung still counts as
 * having no events here.
 */
const eventsOf = ({ events }: typeof lin, type = 'trtc') => events.filter(event => event.type === type)
const lastMessage = async () => (await lin.get<{ messages: { special: { simpleContent: string } }[] }>('dialog', { cid: 2, dialogtype: 'normal' })).messages.at(-1)?.special.simpleContent

it('brings both members into one room and relays connection data between them only', async () => {
  const { roomid, frompage } = await startCall()
  expect(frompage).toBe('call')
  expect(eventsOf(chen, 'trtcinvite')).toMatchObject([{ mode: 'voice', uid: 1, roomid, frompage: 'callin' }])
  expect(await chen.get('trtc.voice', { uid: 1, fp: 'callin' })).toMatchObject({ roomid, frompage: 'callin', userinfo: { uid: 1 } })

  const tell = (from: number, to: number, message: string) => relayCallSignal(app.data, from, to, { type: 'trtc', roomid, message })
  // Relaying needs the state "talking", so a signal sent before Chen answers is dropped.
  tell(1, 2, 'early')
  expect(await chen.post('trtc.answer', { roomid })).toMatchObject({ type: 'success' })
  expect(eventsOf(lin)).toMatchObject([{ mode: 'join', roomid, uid: 2 }])
  tell(1, 2, 'offer')
  tell(3, 2, 'from a stranger')
  tell(1, 3, 'to a stranger')
  // One event in all shows that the early signal and both signals involving member 3 were dropped.
  expect([...eventsOf(chen), ...eventsOf(amy)]).toEqual([{ type: 'trtc', mode: 'connect', roomid, uid: 1, message: 'offer' }])

  await lin.post('trtc.leave', { roomid })
  await chen.post('trtc.leave', { roomid })
  expect(eventsOf(chen)).toMatchObject([{ mode: 'connect' }, { mode: 'leave' }])
  // Chen leaves a call that is already over, so Lin's phone still has just the "join" from before.
  expect(eventsOf(lin)).toHaveLength(1)
  expect(await lastMessage()).toMatch(/^\[语音通话\] 通话时长 0:0\d$/)
})

it.each([
  ['the caller gives up', () => lin, 'leave', () => chen, 'dismiss', '已取消'],
  ['the callee refuses', () => chen, 'refuse', () => lin, 'refuse', '已拒绝'],
  ['the callee closes the page', () => chen, 'leave', () => lin, 'refuse', '已拒绝'],
  ['the callee is in another call', () => chen, 'busy', () => lin, 'busy', '忙线未接听'],
])('ends before an answer when %s', async (_, by, route, other, mode, line) => {
  const { roomid } = await startCall()
  await by().post(`trtc.${route}`, { roomid })
  // Before an answer, leaving counts as "dismiss" for the caller but as "refuse" for the callee,
  // so the third row expects the same outcome as the second.
  expect(eventsOf(other())).toMatchObject([{ mode, roomid }])
  expect(await lastMessage()).toBe(`[语音通话] ${line}`)
  expect(await chen.post('trtc.answer', { roomid })).toMatchObject({ type: 'error' })
  expect(await chen.get('trtc.voice', { uid: 1, fp: 'callin' })).toMatchObject({ type: 'error' })
})

it.each(['answer', 'refuse', 'busy', 'leave'])('lets no stranger %s a call', async (route) => {
  const { roomid } = await startCall()
  expect(await amy.post(`trtc.${route}`, { roomid })).toMatchObject({ type: 'error' })
  expect([...eventsOf(lin), ...eventsOf(chen)]).toEqual([])
})

it('lets a caller neither answer their own call nor call a member who has blocked them', async () => {
  const { roomid } = await startCall()
  expect(await lin.post('trtc.answer', { roomid })).toMatchObject({ type: 'error' })
  app.data.add(blocks, { uid: 3, fuid: 1 })
  expect(await startCall(lin, 3)).toMatchObject({ type: 'error' })
})

it('joins two members who call each other at the same time in one call', async () => {
  const { roomid } = await startCall()
  // The second caller gets the room that is already ringing and takes the callee's part in it, so
  // no second call is opened.
  expect(await startCall(chen, 1)).toMatchObject({ roomid, frompage: 'callin' })
  // The phone was busy with its own call when the other one rang.
  await chen.post('trtc.busy', { roomid })
  expect(await chen.post('trtc.answer', { roomid })).toMatchObject({ type: 'success' })
})

it('ends a call that has rung for too long', async () => {
  const { roomid } = await startCall()
  // Moving the start back 70 s passes the 65 s limit of isRinging without waiting, although the
  // stored state is still a ringing one.
  app.data.change(phoneCalls, { id: roomid }, { startedAt: Date.now() - 70_000 })
  expect(await chen.post('trtc.answer', { roomid })).toMatchObject({ type: 'error' })
  // "call" instead of "callin" shows that a new call was opened and the expired one wasn't joined.
  expect(await startCall(chen, 1)).toMatchObject({ frompage: 'call' })
})

it('does not ring a phone that reconnects after the caller has given up', async () => {
  const { roomid } = await startCall(lin, 4)
  await lin.post('trtc.leave', { roomid })
  // Ending the call withdraws the invitation from the outbox, so a phone that connects afterwards
  // finds none.
  expect(eventsOf(phone(app, 4), 'trtcinvite')).toEqual([])
})

it.each([
  ['stops the ringing of a caller whose phone was killed', false, ['dismiss']],
  ['rings on when the caller is back soon', true, []],
])('%s', async (_, isBack, signals) => {
  await startCall()
  // The fake clock must be in place before hangUpIfGone sets its timer, otherwise advancing the
  // time wouldn't fire it.
  vi.useFakeTimers()
  const [linsPhone] = app.data.outbox.connections
  app.data.outbox.connections.delete(linsPhone!)
  hangUpIfGone(app.data, 1)
  if (isBack)
    app.data.outbox.connect(linsPhone!)
  // Exactly RECONNECT_TIMEOUT, so the timer fires. The faked date moves along by 10 s, which is
  // within the 65 s of ringing, so the call can still be hung up.
  vi.advanceTimersByTime(10_000)
  vi.useRealTimers()
  expect(eventsOf(chen).map(({ mode }) => mode)).toEqual(signals)
})

it('sends the callee a message about an unanswered call', async () => {
  const { roomid } = await startCall()
  // 30 s reaches UNANSWERED_AFTER but stays below the ringing limit, so the refusal counts as a
  // missed call and not as "已拒绝".
  app.data.change(phoneCalls, { id: roomid }, { startedAt: Date.now() - 30_000 })
  await chen.post('trtc.refuse', { roomid })
  expect(await lastMessage()).toBe('[语音通话] 未接听')
  expect(eventsOf(chen, 'dialog')).toHaveLength(1)
})

it('ends the call of a member who signs in on another phone', async () => {
  const { roomid } = await startCall()
  await chen.post('trtc.answer', { roomid })
  phone(app, 2)
  expect(eventsOf(lin)).toMatchObject([{ mode: 'join' }, { mode: 'leave', roomid }])
})

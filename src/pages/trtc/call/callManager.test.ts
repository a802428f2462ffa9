/*
 * Tests a call from its start to its end, with mocks for devices, connections and requests, and
 * with fake timers. The helpers build on one another: `call` starts a call, `answered` lets the
 * other member join, and `talk` also reports a working connection. The tests then send signals or
 * use the callbacks that were given to the connection, and check the posts, the text for the end
 * handler and the shared `state`. The manager is one object for all tests, so the call of each
 * test is ended after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { createCall } from '@/platform/call'
import { connectDirectly } from '@/platform/call/direct'
import { enterRoom } from '@/platform/call/room'
import { CaptureFailed } from '@/platform/capture'
import { emit } from '@/platform/events'
import { qamsocket } from '@/qamsocket'
import type { CallSignal } from '@/qamsocket/events.dto'
import { callManager } from './callManager'

vi.mock('@/platform/call', () => ({ createCall: vi.fn() }))
vi.mock('@/platform/call/direct', () => ({ connectDirectly: vi.fn(() => ({ receive: vi.fn() })) }))
vi.mock('@/platform/call/room', () => ({ enterRoom: vi.fn(), loadService: vi.fn().mockResolvedValue({}) }))

const { state } = callManager
/**
 * `connect` runs its callback at once with an empty object, so that connecting needs no real
 * device.
 */
const phone = { open: vi.fn(), leave: vi.fn(), connect: (open: (local: object) => void) => open({}) }
const posted = () => vi.mocked(core.post).mock.calls.map(([route, data]) => [route, data?.roomid])
/**
 * By default the signal matches the call by its room alone, as uid 0 isn't the other member's.
 */
const hear = (mode: CallSignal['mode'], ids = { roomid: 7, uid: 0 }) => emit('SRtrtc', { type: 'trtc', mode, ...ids })
/**
 * The options of the latest direct connection; the tests call its `onConnected` in place of the
 * network.
 */
const connection = () => vi.mocked(connectDirectly).mock.lastCall![0]

async function call(fp = 'dialog') {
  const ended = vi.fn()
  const started = callManager.start({ mode: 'voice', chatid: 2, fp })
  // Registered before the wait, so that an end during the start is noticed too, for example when
  // the microphone is refused.
  callManager.onEnd(ended)
  await started
  return ended
}

/** The other member answers, and the devices start to connect. */
async function answered() {
  hear('join')
  // Advancing by 0 ms lets pending promises continue without moving the clock.
  await vi.advanceTimersByTimeAsync(0)
}

async function talk() {
  const ended = await call()
  await answered()
  connection().onConnected(true)
  return ended
}

beforeEach(() => {
  vi.useFakeTimers()
  phone.leave.mockClear()
  // This mock is shared by the tests, so a rejection set by one of them has to be removed.
  phone.open.mockReset().mockResolvedValue(undefined)
  vi.mocked(createCall).mockReset().mockReturnValue(phone as never)
  vi.spyOn(core, 'toast').mockReturnValue()
  vi.spyOn(core, 'navito').mockReturnValue(undefined)
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '' })
  // Gives room 7 and member 2 unless a test sets another reply. Only `callin` is returned as the
  // role; other values of `fp` become `call`.
  vi.spyOn(core, 'get').mockImplementation(async (_, data) => ({ roomid: 7, frompage: data?.fp === 'callin' ? 'callin' : 'call', userinfo: { uid: 2 } }))
})

afterEach(() => {
  // Runs while the timers are still fake, and keeps an active call from reaching the next test.
  callManager.end()
  vi.useRealTimers()
})

// Each row has the signal, the way to the state in which it arrives, and the text that the end
// handler should get.
it.each([
  ['refuse', call, '对方已拒绝'],
  ['busy', call, '对方正忙'],
  ['dismiss', () => call('callin'), '对方已取消'],
  ['leave', talk, '通话已结束'],
] as const)('"%s" ends a call once, whatever event follows', async (mode, begin, text) => {
  const ended = await begin()
  hear(mode)
  // The call is over by now, so neither this signal nor the local end may add a second text or a
  // second post.
  hear('dismiss')
  callManager.end('通话结束')
  expect(ended.mock.calls).toEqual([[text]])
  expect(posted()).toEqual([['trtc/leave', 7]])
  expect(qamsocket.TRTC.connecting).toBe(false)
})

it('accepts signals with its room or its member, and ignores others', async () => {
  const ended = await call()
  // Neither the room nor the member belongs to this call.
  hear('busy', { roomid: 8, uid: 3 })
  expect(ended).not.toHaveBeenCalled()
  // The room is still a different one, but the matching member is enough.
  hear('busy', { roomid: 8, uid: 2 })
  expect(ended).toHaveBeenCalledOnce()
})

it('hangs up even without a network', async () => {
  const ended = await talk()
  // This post never settles, so releasing the devices and calling the end handler must not wait
  // for it.
  vi.mocked(core.post).mockReturnValue(new Promise(() => {}))
  callManager.end('通话结束')
  expect(phone.leave).toHaveBeenCalledOnce()
  expect(ended).toHaveBeenCalledOnce()
})

it('leaves the previous call, even a minimised one, before starting the next', async () => {
  await talk()
  callManager.minimize()
  await callManager.start({ mode: 'video', chatid: 3, fp: 'dialog' })
  // Both calls get room 7 from the mock, so it is the number of posts that shows that only the
  // first call was left.
  expect(posted()).toEqual([['trtc/leave', 7]])
  expect(state).toMatchObject({ active: true, minimized: false, chatid: 3, connected: false })
})

it('opens the page of a minimised call when the other member answers, and counts its time', async () => {
  await call()
  callManager.minimize()
  await answered()
  // A repeated answer must not open the page a second time.
  await answered()
  expect(core.navito).toHaveBeenCalledExactlyOnceWith('trtc/voice', { cid: 2, restore: 1 })
  connection().onConnected(true)
  vi.advanceTimersByTime(61_000)
  expect(state.duratext).toBe('1:01')
})

it('keeps the roles and names of the members if later events leave them out', async () => {
  const peer = { uid: 2, avatar: 'moon.png', nickname: '陈默' }
  // This reply has no `frompage`, so the role depends on `fp`: `called` is kept, while `dialog`
  // leads to `call`.
  vi.mocked(core.get).mockResolvedValue({ roomid: 7, userinfo: peer })
  await call('called')
  expect(state.frompage).toBe('called')
  await call()
  // The signal contains only the room and a uid, and must not erase the avatar and the nickname.
  await answered()
  expect(state).toMatchObject({ frompage: 'call', joined: true, userinfo: peer })
})

it('calls nobody before the member has allowed the microphone', async () => {
  // The permission is still undecided, so the microphone has to be opened before the room is
  // requested. The refusal then ends the call without a request.
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue({ state: 'prompt' } as PermissionStatus)
  phone.open.mockRejectedValue(new CaptureFailed('refused'))
  const ended = await call()
  expect(ended).toHaveBeenCalledExactlyOnceWith('麦克风已被禁止')
  expect(core.get).not.toHaveBeenCalled()
})

it('ends with a message if the connection stays lost, but not if it returns', async () => {
  const ended = await talk()
  connection().onConnected(false)
  vi.advanceTimersByTime(10_000)
  // The connection returns after 10 seconds, which must cancel the pending end; otherwise the next
  // 60 seconds would reach it.
  connection().onConnected(true)
  vi.advanceTimersByTime(60_000)
  expect(ended).not.toHaveBeenCalled()
  connection().onConnected(false)
  // The new loss is counted from its own beginning, and 20 seconds without a connection end the
  // call.
  vi.advanceTimersByTime(20_000)
  expect(ended).toHaveBeenCalledExactlyOnceWith('网络中断，通话已结束')
})

it('uses the room of the call service if there is one, and ends with a message if that fails', async () => {
  const key = { sdkAppId: 1400, userId: 'me', userSig: 'signature' }
  // `rtcinfo` in the reply is what selects the call service instead of a direct connection.
  vi.mocked(core.get).mockResolvedValue({ roomid: 7, frompage: 'call', userinfo: { uid: 2 }, rtcinfo: { ...key } })
  const ended = await call()
  await answered()
  const options = vi.mocked(enterRoom).mock.lastCall![0]
  // The key is completed with the number of the room, which the reply has outside `rtcinfo`.
  expect(options.key).toEqual({ ...key, roomId: 7 })
  options.onFailed()
  expect(ended).toHaveBeenCalledExactlyOnceWith('连接失败，通话已结束')
  expect(phone.leave).toHaveBeenCalledOnce()
})

it('leaves a room that was created after the member has hung up', async () => {
  const started = callManager.start({ mode: 'voice', chatid: 2, fp: 'callin' })
  callManager.end()
  // The room arrives when the call has already ended. It still has to be left once, and must not
  // make the call active again.
  await started
  expect(posted()).toEqual([['trtc/leave', 7]])
  expect(state.active).toBe(false)
})

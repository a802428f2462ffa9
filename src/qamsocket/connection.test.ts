/*
 * Runs the socket client against a fake transport and a fake clock, from the handshake through
 * heartbeats, loss and retries to the reading of messages. `signIn` fills in the member and calls
 * `initsocket`; the sockets that the mocked `openSocket` creates are collected in `opened`, and
 * `latest` picks the newest. A test plays the server by calling that socket's handlers, and moves
 * the clock to let timers act. The client and `state` outlive a test, so the hooks reset them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { inituser } from '@/core/session'
import { initialState, state } from '@/core/state'
import { on } from '@/platform/events'
import { request } from '@/platform/http'
import { openSocket, type Socket, type SocketHandlers } from '@/platform/socket'
import { showToast } from '@/platform/ui'
import { qamsocket } from '.'
import { initsocket } from './connection'
import { cancelReconnect } from './reconnecting'

vi.mock('@/platform/socket')
vi.mock('@/platform/http', () => ({ request: vi.fn(async () => ({ status: 200, data: {}, headers: new Headers() })) }))
vi.mock('@/platform/ui', async original => ({ ...await original<object>(), showToast: vi.fn() }))

class FakeSocket implements Socket {
  sent: Record<string, unknown>[] = []
  closed = false

  readonly url: string
  readonly handlers: SocketHandlers

  constructor(url: string, handlers: SocketHandlers) {
    this.url = url
    this.handlers = handlers
  }

  receive(frame: unknown) { this.handlers.onMessage?.(JSON.stringify(frame)) }
  /**
   * `type` is text here and a number in other tests; the client has to accept both. `answer` adds
   * fields such as `numbered`.
   */
  shakeHands(answer = {}) {
    this.handlers.onOpen?.()
    this.receive({ method: 'User/Connect', type: '1', ...answer })
  }

  /**
   * `push` returns the new length, at least 1, so a send counts as successful here.
   */
  send = (text: string) => Boolean(this.sent.push(JSON.parse(text)))
  release = vi.fn()
  close = (code = 1000, reason = '') => {
    if (this.closed)
      return
    this.closed = true
    // After `release` the client must hear nothing more, so a close is reported just to handlers
    // that are still attached.
    if (!this.release.mock.calls.length)
      this.handlers.onClose?.({ code, reason })
  }
}

const options = { type: 'local', server: 'wss://chat.test' }
const opened: FakeSocket[] = []
const stops: (() => void)[] = []

function latest() {
  const socket = opened.at(-1)
  if (!socket)
    throw new Error('No socket was opened')
  return socket
}

/**
 * The returned list goes on filling as events arrive, so it can be requested before the action and
 * compared afterwards.
 */
function heard(event: 'QamSocketRetry' | 'QamSocketConnect' | 'QamSocketMessage') {
  const payloads: unknown[] = []
  stops.push(on(event, payload => payloads.push(payload)))
  return payloads
}

function signIn(uid: number) {
  state.userinfo = { uid, groupid: 1, avatar: '', token: 't', usersign: `sign${uid}`, usersid: `sid${uid}` }
  return initsocket(`sign${uid}`, options)
}

/**
 * Lists what the server was told about the member: 1 for online, 0 for offline.
 */
function onlineReports() {
  return vi.mocked(request).mock.calls.filter(([call]) => call.url.includes('member.offline')).map(([call]) => call.data?.isOnline)
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.mocked(request).mockClear()
  vi.mocked(showToast).mockClear()
  // Unlike `mockClear`, `mockReset` also drops a refusal that was queued for one call and not
  // used.
  vi.mocked(openSocket).mockReset().mockImplementation((url, handlers) => {
    const socket = new FakeSocket(url, handlers)
    opened.push(socket)
    return socket
  })
  // A hidden app has the slower heartbeat of 15 s; tests of the 5 s rhythm set `appshowing`
  // themselves.
  Object.assign(state, initialState(), { appshowing: false })
  opened.length = 0
  Object.assign(qamsocket, { Socket: undefined, isLineDead: false })
})

afterEach(() => {
  stops.splice(0).forEach(stop => stop())
  // Pending retries and heartbeats belong to the fake clock, so they are cancelled before the real
  // one returns.
  cancelReconnect()
  qamsocket.heartbeatRelease()
  vi.useRealTimers()
})

it('sends the handshake, is connected after the answer and keeps the signature out of the log', () => {
  const connected = heard('QamSocketConnect')
  signIn(7)
  latest().handlers.onOpen?.()
  expect(latest().sent).toEqual([expect.objectContaining({ Method: 'User/Connect', fromId: 'sign7', Data: { SiteRoot: '', Platform: 'app', UserId: 7 } })])
  // An answer alone is not enough: with type 0 the client stays unconnected.
  latest().receive({ method: 'User/Connect', type: 0 })
  expect(qamsocket.Connected).toBe(false)

  latest().receive({ method: 'User/Connect', type: 1 })
  expect(qamsocket.Connected).toBe(true)
  expect(connected).toEqual([{ fromId: 'sign7' }])
  expect(onlineReports()).toEqual([1])
  expect(JSON.stringify(vi.mocked(console.log).mock.calls)).not.toContain('sign7')
})

it('closes a connection that stops answering and reconnects', () => {
  signIn(7)
  latest().shakeHands()
  vi.advanceTimersByTime(15000)
  expect(latest().sent.at(-1)).toMatchObject({ Method: 'Message/Heartbeat', fromId: 'sign7' })
  latest().receive({ method: 'Message/Heartbeat' })
  // The heartbeat at 15 s was answered, but nothing comes in the next 30 s, so the connection is
  // closed by 45 s.
  vi.advanceTimersByTime(30000)
  expect(latest().closed).toBe(true)
  vi.advanceTimersByTime(2000)
  expect(opened).toHaveLength(2)
})

it('notices sooner while the app is shown, and tells so once a new connection has answered', () => {
  const renewed = vi.fn()
  vi.stubGlobal('fetch', vi.fn(async () => new Response()))
  stops.push(on('ConnectionsRenewed', renewed))
  state.appshowing = true
  signIn(7)
  latest().shakeHands()
  vi.advanceTimersByTime(5000)
  latest().receive({ method: 'Message/Heartbeat' })
  // A message is a sign of life, too.
  vi.advanceTimersByTime(4000)
  latest().receive({ method: 'message', data: { message: '{"type":"a"}' } })
  // The message at 9 s puts off the heartbeat that would be due at 10 s. At 13.9 s there are still
  // just two frames, the handshake and the heartbeat sent at 5 s.
  vi.advanceTimersByTime(4900)
  expect(latest().sent).toHaveLength(2)
  // At 16.9 s the next heartbeat is still unanswered. A second connection is tried while the first
  // stays open beside it.
  vi.advanceTimersByTime(3000)
  expect(opened.map(({ closed }) => closed)).toEqual([false, false])
  // The line works for a new connection.
  latest().handlers.onOpen?.()
  // The second socket has opened, but its handshake gets no answer within 2 s. Both are given up
  // for a third, and the renewal is announced after that one's handshake is answered, not when it
  // opens.
  vi.advanceTimersByTime(2000)
  expect(opened.map(({ closed }) => closed)).toEqual([true, true, false])
  expect(renewed).not.toHaveBeenCalled()
  latest().shakeHands()
  expect(renewed).toHaveBeenCalledOnce()
})

it('gives a slow line more time, since it is not dead', () => {
  state.appshowing = true
  signIn(7)
  latest().handlers.onOpen?.()
  vi.advanceTimersByTime(2000)
  latest().receive({ method: 'User/Connect', type: 1 })
  // The handshake took 2 s, so a heartbeat may stay unanswered for 7 s. After an immediate
  // handshake, as in the test above, a second connection is tried within 3 s.
  vi.advanceTimersByTime(5000 + 7000)
  latest().receive({ method: 'Message/Heartbeat' })
  vi.advanceTimersByTime(5000)
  expect(opened).toHaveLength(1)
})

it('closes a connection whose handshake is never answered', () => {
  signIn(7)
  latest().handlers.onOpen?.()
  // Covers a heartbeat interval of 15 s and the 2 s before a reconnect.
  vi.advanceTimersByTime(17000)
  expect(opened).toHaveLength(2)
})

it('retries five times, then shows the member one message', () => {
  const retries = heard('QamSocketRetry')
  signIn(7)
  // Six closes are the first connection and its five retries. The check comes before each close,
  // so the message may appear only after the sixth.
  for (let close = 1; close <= 6; close++) {
    expect(showToast).not.toHaveBeenCalled()
    latest().close(1006)
    vi.advanceTimersByTime(2000)
  }
  // Long enough to show that no seventh socket follows.
  vi.advanceTimersByTime(60000)
  expect(retries).toEqual([1, 2, 3, 4, 5])
  expect(opened).toHaveLength(6)
  expect(showToast).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: '通讯服务器连接失败' }))
  expect(onlineReports()).toEqual([0])
})

it('resets the retry count after an answered handshake', () => {
  const retries = heard('QamSocketRetry')
  signIn(7)
  latest().close(1006)
  vi.advanceTimersByTime(2000)
  latest().shakeHands()
  latest().close(1006)
  // Without the reset the second loss would count as retry 2.
  expect(retries).toEqual([1, 1])
})

it('releases the old transport when another one opens', () => {
  signIn(7)
  latest().shakeHands()
  const old = latest()
  signIn(7)
  expect(old.release).toHaveBeenCalled()
  expect(old.closed).toBe(true)

  latest().shakeHands()
  // Had closing the old socket been taken for a loss, a retry would have opened a third one by
  // now.
  vi.advanceTimersByTime(10000)
  expect(opened).toHaveLength(2)
  expect(qamsocket.Connected).toBe(true)
})

it('keeps an open connection when a new configuration names the same member', () => {
  signIn(7)
  latest().shakeHands()
  // The copy has the same contents but is another object, so comparing by identity would reconnect
  // here. A changed signature below does need a new connection.
  state.system = { ...state.system, socket: { ...options } }
  inituser()
  expect(opened).toHaveLength(1)
  state.userinfo = { ...state.userinfo, usersign: 'newer' }
  inituser()
  expect(opened).toHaveLength(2)
})

it.each([
  ['a broken connection', () => latest().close(1006)],
  ['a refused address', () => {
    // Refuses one call only, so the later sign-in of member 8 gets a socket again.
    vi.mocked(openSocket).mockImplementationOnce(() => { throw new Error('refused') })
    signIn(7)
  }],
])('doesn\'t reconnect a member who has signed out after %s', (_, fail) => {
  signIn(7)
  fail()
  const before = opened.length
  state.userinfo = initialState().userinfo
  qamsocket.Logout('local')
  signIn(8)
  vi.advanceTimersByTime(60000)
  const later = opened.slice(before)
  // The handshake carries the signature, so opening the later sockets reveals a retry that still
  // belongs to member 7.
  later.forEach(socket => socket.handlers.onOpen?.())
  expect(later.flatMap(socket => socket.sent.map(frame => frame.fromId)).filter(sign => sign !== 'sign8')).toEqual([])
  // With no later socket the check above would pass without proving anything.
  expect(later.length).toBeGreaterThan(0)
})

it('tries a refused address again until it opens', () => {
  vi.mocked(openSocket).mockImplementationOnce(() => { throw new Error('refused') })
  signIn(7)
  // This text differs by one character from the one shown after five failed retries.
  expect(showToast).toHaveBeenCalledWith(expect.objectContaining({ text: '通讯服务连接失败' }))
  vi.advanceTimersByTime(6000)
  expect(opened).toHaveLength(1)
})

// An object in the message is reported with its own type, whatever the frame's method, and plain
// text is wrapped in one. Valid JSON that isn't an object, such as null or a list, is dropped, as
// is a message in a heartbeat; a handshake may carry one.
it.each([
  ['JSON text', { method: 'x', data: { message: '{"type":"setread","mid":3}' } }, [{ type: 'setread', mid: 3 }]],
  ['plain text', { method: 'message', data: { message: 'hello' } }, [{ type: 'message', message: 'hello' }]],
  ['null', { method: 'message', data: { message: 'null' } }, []],
  ['a list', { method: 'message', data: { message: '[1]' } }, []],
  ['a heartbeat with a message', { method: 'Message/Heartbeat', data: { message: 'hello' } }, []],
  ['a handshake with a message', { method: 'User/Connect', type: 1, data: { message: '{"type":"redialog"}' } }, [{ type: 'redialog' }]],
])('reads %s', (_, frame, events) => {
  const messages = heard('QamSocketMessage')
  signIn(7)
  latest().receive(frame)
  // Lists must match in length, so an empty one means that no event came; the objects may have
  // further fields.
  expect(messages).toMatchObject(events)
})

it('handles a repeated message once, but acknowledges it both times', () => {
  const messages = heard('QamSocketMessage')
  // The ids 5, 6, 6, 5, 7 repeat one directly and one later: three events, but five receipts.
  const frames = [5, 6, 6, 5, 7].map(id => ({ method: 'message', id, data: { message: `{"type":"a","n":${id}}` } }))
  const receipts = () => latest().sent.filter(frame => frame.Method === 'Message/Received').map(frame => frame.Message)
  signIn(7)
  latest().shakeHands({ numbered: true })
  frames.forEach(frame => latest().receive(frame))
  expect(messages).toEqual([5, 6, 7].map(n => ({ type: 'a', n })))
  expect(receipts()).toEqual(['5', '6', '6', '5', '7'])
  // Ids seen before must not count for another member: frame 5 is handled again, as the fourth
  // message.
  signIn(8)
  latest().shakeHands({ numbered: true })
  latest().receive(frames[0])
  expect(messages).toHaveLength(4)

  // Other servers may use the field `id` for something else.
  signIn(8)
  latest().shakeHands()
  frames.forEach(frame => latest().receive(frame))
  // Without `numbered` in the handshake the repeats count too: 4 + 5 = 9, and nothing is
  // acknowledged.
  expect(messages).toHaveLength(9)
  expect(receipts()).toEqual([])
})

it('opens nothing without a signature, a server or the member’s socket id', () => {
  expect(initsocket('', options)).toBe(false)
  expect(initsocket('sign', { type: 'local' })).toBe(false)
  // Signature and server are given here, but nobody has signed in, so the member's `usersid` is
  // what is lacking.
  expect(initsocket('sign', options)).toBe(false)
  expect(opened).toEqual([])
})

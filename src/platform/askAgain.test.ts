/*
 * Checks on a fake clock when a read without an answer is sent again, which reply counts and when
 * its first connection is taken for dead. The stubbed `fetch` records requests in `sent` and
 * leaves them open until a test answers them by index, 0 for the first and 1 for its repetition.
 * Time moves only when a test advances it, so the order of steps matters: wait past the patience,
 * answer, then wait again for the verdict on the first connection.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { on } from './events'
import { request } from './http'
import { openSocket } from './socket'
import { uploadFile } from './upload'

interface Sent {
  at: number
  credentials?: string
  isAborted: () => boolean
  answer: (from: string) => void
}

let sent: Sent[]
let start: number
/** ms that a small request takes on another connection */
let trialTime: number
/** whether a proxy closes the connection instead of answering it */
let isTrialRefused: boolean

beforeAll(() => void vi.useFakeTimers())

beforeEach(() => {
  // Timers left over from the test before run out here, before `sent` is replaced and `start` is
  // taken.
  vi.advanceTimersByTime(60_000)
  start = performance.now()
  sent = []
  trialTime = 50
  isTrialRefused = false
  vi.stubGlobal('fetch', (_: unknown, { method, credentials, signal }: RequestInit) => new Promise((resolve, reject) => {
    // The trial on another connection is a `HEAD` request. It stays out of `sent`, so the counts
    // there cover only the request and its repetitions.
    if (method === 'HEAD')
      return setTimeout(isTrialRefused ? reject : resolve, trialTime, new Response())
    signal?.addEventListener('abort', () => reject(signal.reason))
    sent.push({
      at: performance.now() - start,
      credentials,
      isAborted: () => signal?.aborted ?? false,
      answer: from => resolve(new Response(JSON.stringify({ from }))),
    })
  }))
})

const read = () => request({ url: 'https://site.test/api', onlyReads: true })

it.each([
  ['a small request is answered', false],
  ['a proxy refuses it', true],
])('asks again beside a request without an answer when %s, and takes the first reply', async (_, isRefused) => {
  isTrialRefused = isRefused
  const renewed = vi.fn()
  const stop = on('ConnectionsRenewed', renewed)
  const reply = read()
  await vi.advanceTimersByTimeAsync(4900)
  expect(sent).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(400)
  // The repetition followed 5000 ms of patience and the trial of 50 ms. It carries no cookies,
  // since a server may answer requests with the same cookies one after the other.
  expect(sent.map(({ credentials, isAborted }) => [credentials, isAborted()])).toEqual([['same-origin', false], ['omit', false]])
  sent[1]?.answer('second')
  expect(await reply).toMatchObject({ data: { from: 'second' } })
  // The second reply came within 1000 ms of its sending, so the first request gets another 500 ms
  // before it is aborted and judged.
  await vi.advanceTimersByTimeAsync(600)
  expect(sent[0]?.isAborted()).toBe(true)
  // The first connection was dead, so the others of its time are, too.
  expect(renewed).toHaveBeenCalledOnce()
  stop()
})

it('takes no connection for dead while the socket from before still carries messages', async () => {
  const socket = {} as WebSocket
  // A constructor that returns an object makes `new` yield it, so the test can call the handlers
  // set on `socket`. An arrow function can't be constructed.
  vi.stubGlobal('WebSocket', function () { return socket })
  openSocket('wss://site.test', {})
  socket.onopen!({} as Event)
  await vi.advanceTimersByTimeAsync(10_000)
  const renewed = vi.fn()
  const stop = on('ConnectionsRenewed', renewed)
  const reply = read()
  await vi.advanceTimersByTimeAsync(2000)
  // This comes 2000 ms after the request began, and `judge` asks about the line's life since that
  // moment.
  socket.onmessage!({ data: '{}' } as MessageEvent)
  await vi.advanceTimersByTimeAsync(3400)
  sent[1]?.answer('second')
  expect(await reply).toMatchObject({ data: { from: 'second' } })
  expect(renewed).not.toHaveBeenCalled()
  stop()
})

it('takes no connection for dead if the server answers the first request right after its repetition', async () => {
  const renewed = vi.fn()
  const stop = on('ConnectionsRenewed', renewed)
  const reply = read()
  await vi.advanceTimersByTimeAsync(5400)
  sent[1]?.answer('second')
  await vi.advanceTimersByTimeAsync(200)
  // 200 ms after the repetition's reply is within the grace of 500 ms. The result stays "second",
  // but the first connection has proved to work.
  sent[0]?.answer('first')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await reply).toMatchObject({ data: { from: 'second' } })
  expect(renewed).not.toHaveBeenCalled()
  expect(sent).toHaveLength(2)
  stop()
})

it('takes no connection for dead while an upload may keep it busy', async () => {
  // `send` does nothing, so the upload stays unfinished until `abort` calls `onabort`.
  vi.stubGlobal('XMLHttpRequest', class { upload = {}; onabort = () => {}; open() {} send() {} abort() { this.onabort() } })
  const end = new AbortController()
  const upload = uploadFile({ url: 'https://site.test/', file: new Blob(['a']), signal: end.signal }).catch(() => {})
  const renewed = vi.fn()
  const stop = on('ConnectionsRenewed', renewed)
  const reply = read()
  await vi.advanceTimersByTimeAsync(5400)
  sent[1]?.answer('second')
  expect(await reply).toMatchObject({ data: { from: 'second' } })
  await vi.advanceTimersByTimeAsync(1000)
  expect(renewed).not.toHaveBeenCalled()
  stop()
  end.abort()
  await upload
})

it('asks only once on a slow line while the request may wait for its turn', async () => {
  // With a trial this slow, silence says little about the connection, and the repetition comes
  // only between 20 and 25 s.
  trialTime = 4000
  const reply = read()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(sent).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(5000)
  expect(sent).toHaveLength(2)
  sent[0]?.answer('first')
  expect(await reply).toMatchObject({ data: { from: 'first' } })
})

it('waits for a slow server, of which it asks little', async () => {
  const reply = read()
  await vi.advanceTimersByTimeAsync(30_000)
  // Patience doubles from 5 to 10 to 20 s, and a trial of 50 ms follows each wait: repetitions go
  // out at about 5.05 and 15.1 s, and the next would come after 35 s. The later one replaces the
  // earlier, while the first request goes on.
  expect(sent.map(({ at }) => Math.round(at / 1000))).toEqual([0, 5, 15])
  expect(sent.map(({ isAborted }) => isAborted())).toEqual([false, true, false])
  sent[0]?.answer('first')
  expect(await reply).toMatchObject({ data: { from: 'first' } })
})

it('never sends anything else twice', async () => {
  const reply = request({ url: 'https://site.test/api', method: 'POST' })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(sent).toHaveLength(1)
  sent[0]?.answer('paid')
  expect(await reply).toMatchObject({ data: { from: 'paid' } })
})

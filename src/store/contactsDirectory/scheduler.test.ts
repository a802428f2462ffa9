/*
 * Checks the order in which the scheduler starts requests, and how it shares, cancels and pauses
 * them. A request made by the `schedule` helper ends only when the test says so: its `run` pushes
 * the key and an `end` callback to `started`, then stays pending until `end` is called. The
 * helpers wait for `settle` after each step, so that the scheduler has reacted before `order`
 * joins the started keys for comparison.
 */
import { beforeEach, expect, it } from 'vitest'
import { ContactsRequestCancelledError, ContactsRequestScheduler } from './scheduler'

let scheduler: ContactsRequestScheduler
/** requests in the order in which they started */
let started: { key: string, end: (error?: Error) => void }[]

beforeEach(() => {
  scheduler = new ContactsRequestScheduler()
  started = []
})

/**
 * A timer fires after the pending promise callbacks, among them the scheduler's short wait before
 * `run`.
 */
const settle = () => new Promise(resolve => setTimeout(resolve))

/**
 * Turns rejections into values, so that a cancelled request raises no unhandled rejection. The
 * promises come back inside an array, which keeps the caller's `await` from waiting for them.
 */
async function schedule(lane: 'critical' | 'prefetch', ...keys: string[]) {
  const results = keys.map(key => scheduler.schedule({
    key,
    lane,
    run: () => new Promise((resolve, reject) => started.push({ key, end: error => error ? reject(error) : resolve(`${key}!`) })),
  }).catch((error: Error) => error))
  await settle()
  return results
}

async function end(key: string, error?: Error) {
  // A key can start twice; the newest start is the one still pending.
  started.findLast(task => task.key === key)!.end(error)
  await settle()
}

const order = () => started.map(({ key }) => key).join('')
const cancelled = expect.any(ContactsRequestCancelledError)

it('runs one critical request and two prefetches at a time, critical ones in their order', async () => {
  await schedule('critical', 'a', 'b', 'c')
  await schedule('prefetch', 'x', 'y', 'z')
  expect(order()).toBe('axy')
  await end('a')
  expect(order()).toBe('axyb')
  await end('x', new Error('broken'))
  expect(order()).toBe('axybz')
  // b, y and z run while c waits, which makes 4 in flight. Of the 5 started, a and x have ended; x
  // counts as completed and as failed.
  expect(scheduler.snapshot()).toMatchObject({ active: 3, maxActive: 3, started: 5, completed: 2, failed: 1, queuedCritical: 1, inflight: 4 })
})

it('shares requests with the same key, and promotes a prefetch that becomes critical', async () => {
  await schedule('prefetch', 'x', 'y', 'z')
  // x and y fill the prefetch lane, so z can start only by moving to the critical one.
  const [first] = await schedule('critical', 'z')
  const [second] = await schedule('prefetch', 'z')
  expect(order()).toBe('xyz')
  await end('z')
  expect(await Promise.all([first, second])).toEqual(['z!', 'z!'])
  await schedule('critical', 'z')
  expect(order()).toBe('xyzz')
})

it('rejects cancelled requests: queued ones immediately, running ones when they end', async () => {
  const results = await schedule('critical', 'a', 'b', 'c')
  expect([scheduler.cancel(), scheduler.cancel()]).toEqual([3, 0])
  expect(await Promise.all(results.slice(1))).toEqual([cancelled, cancelled])
  await end('a')
  expect(await results[0]).toEqual(cancelled)
  expect(scheduler.snapshot()).toMatchObject({ started: 1, completed: 1, failed: 0, inflight: 0 })
})

it('repeats a request that was cancelled while running, but only after that has ended', async () => {
  await schedule('critical', 'a')
  scheduler.cancel()
  const [again] = await schedule('critical', 'a')
  expect(order()).toBe('a')
  await end('a')
  expect(order()).toBe('aa')
  await end('a')
  expect(await again).toBe('a!')
})

it('starts no prefetch while paused', async () => {
  scheduler.setPrefetchPaused(true)
  await schedule('prefetch', 'x', 'y', 'z')
  await schedule('critical', 'a')
  expect(order()).toBe('a')
  scheduler.setPrefetchPaused(false)
  await settle()
  expect(order()).toBe('axy')
})

it('rejects a request without a key', async () => {
  await expect(scheduler.schedule({ key: '', run: async () => 1 })).rejects.toThrow(TypeError)
  expect(scheduler.snapshot().started).toBe(0)
})

import { beforeEach, expect, it } from 'vitest'
import { ContactsRequestCancelledError, ContactsRequestScheduler } from './scheduler'

let scheduler: ContactsRequestScheduler
/** in the order in which they started */
let started: { key: string, end: (error?: Error) => void }[]

beforeEach(() => {
  scheduler = new ContactsRequestScheduler()
  started = []
})

const settle = () => new Promise(resolve => setTimeout(resolve))

async function ask(lane: 'critical' | 'prefetch', ...keys: string[]) {
  const answers = keys.map(key => scheduler.schedule({
    key,
    lane,
    run: () => new Promise((resolve, reject) => started.push({ key, end: error => error ? reject(error) : resolve(`${key}!`) })),
  }).catch((error: Error) => error))
  await settle()
  return answers
}

async function end(key: string, error?: Error) {
  started.findLast(task => task.key === key)!.end(error)
  await settle()
}

const order = () => started.map(({ key }) => key).join('')
const cancelled = expect.any(ContactsRequestCancelledError)

it('lets one urgent request and two others run at a time, the urgent ones in their order', async () => {
  await ask('critical', 'a', 'b', 'c')
  await ask('prefetch', 'x', 'y', 'z')
  expect(order()).toBe('axy')
  await end('a')
  expect(order()).toBe('axyb')
  await end('x', new Error('broken'))
  expect(order()).toBe('axybz')
  expect(scheduler.snapshot()).toMatchObject({ active: 3, maxActive: 3, started: 5, completed: 2, failed: 1, queuedCritical: 1, inflight: 4 })
})

it('asks once for what several want, and sooner when it becomes urgent', async () => {
  await ask('prefetch', 'x', 'y', 'z')
  const [first] = await ask('critical', 'z')
  const [second] = await ask('prefetch', 'z')
  expect(order()).toBe('xyz')
  await end('z')
  expect(await Promise.all([first, second])).toEqual(['z!', 'z!'])
  await ask('critical', 'z')
  expect(order()).toBe('xyzz')
})

it('drops what nobody wants: what waits at once, what runs when it ends', async () => {
  const answers = await ask('critical', 'a', 'b', 'c')
  expect([scheduler.cancel(), scheduler.cancel()]).toEqual([3, 0])
  expect(await Promise.all(answers.slice(1))).toEqual([cancelled, cancelled])
  await end('a')
  expect(await answers[0]).toEqual(cancelled)
  expect(scheduler.snapshot()).toMatchObject({ started: 1, completed: 1, failed: 0, inflight: 0 })
})

it('answers who asks again for what was just cancelled, without asking twice at once', async () => {
  await ask('critical', 'a')
  scheduler.cancel()
  const [again] = await ask('critical', 'a')
  expect(order()).toBe('a')
  await end('a')
  expect(order()).toBe('aa')
  await end('a')
  expect(await again).toBe('a!')
})

it('looks ahead only while it may', async () => {
  scheduler.setPrefetchPaused(true)
  await ask('prefetch', 'x', 'y', 'z')
  await ask('critical', 'a')
  expect(order()).toBe('a')
  scheduler.setPrefetchPaused(false)
  await settle()
  expect(order()).toBe('axy')
})

it('refuses what can\'t run', async () => {
  await expect(scheduler.schedule({ key: '', run: async () => 1 })).rejects.toThrow(TypeError)
  expect(scheduler.snapshot().started).toBe(0)
})

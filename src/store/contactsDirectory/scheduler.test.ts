import { beforeEach, expect, it } from 'vitest'
import { ContactsRequestCancelledError, ContactsRequestScheduler } from './scheduler'

let scheduler: ContactsRequestScheduler
/** in the order in which they started */
let started: { key: string, signal: AbortSignal, end: (error?: Error) => void }[]

beforeEach(() => {
  scheduler = new ContactsRequestScheduler()
  started = []
})

const settle = () => new Promise(resolve => setTimeout(resolve))

async function ask(lane: 'critical' | 'prefetch', ...keys: string[]) {
  const answers = keys.map(key => scheduler.schedule({
    key,
    lane,
    run: signal => new Promise((resolve, reject) => started.push({ key, signal, end: error => error ? reject(error) : resolve(`${key}!`) })),
  }).catch((error: Error) => error))
  await settle()
  return answers
}

async function end(key: string, error?: Error) {
  started.findLast(task => task.key === key)!.end(error)
  await settle()
}

const order = () => started.map(({ key }) => key).join('')

it('lets one urgent request and two others run at a time, the urgent ones in their order', async () => {
  await ask('critical', 'a', 'b', 'c')
  await ask('prefetch', 'x', 'y', 'z')
  expect(order()).toBe('axy')
  await end('a')
  expect(order()).toBe('axyb')
  await end('x', new Error('broken'))
  expect(order()).toBe('axybz')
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

it('answers who asks again for what was just cancelled, without asking twice at once', async () => {
  const cancelled = await ask('critical', 'a', 'b')
  scheduler.cancel(() => true)
  expect(await Promise.all(cancelled)).toEqual([expect.any(ContactsRequestCancelledError), expect.any(ContactsRequestCancelledError)])
  expect(started[0]!.signal.aborted).toBe(true)

  const [again] = await ask('critical', 'a')
  expect(order()).toBe('a')
  await end('a')
  expect(order()).toBe('aa')
  await end('a')
  expect(await again).toBe('a!')
})

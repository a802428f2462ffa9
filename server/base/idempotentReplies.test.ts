// @vitest-environment node
import { beforeEach, expect, it, vi } from 'vitest'
import type { OrvaneServer } from '../app'
import { messages } from '../data/conversations'
import { SignInTokens } from '../signIn/signInTokens'
import { Dialect } from '../site/dialect'
import { phone, start, callAsVisitor } from '../testing'
import { IdempotentReplies } from './idempotentReplies'

let app: OrvaneServer

beforeEach(() => {
  [app] = start()
})

const message = { cid: 2, highmode: 1, message: '<p>一次</p>' }
const stored = () => app.data.count(messages, { message: message.message })

it('a repeated request gets the first reply, a new one its own', async () => {
  const lin = phone(app, 1)
  const post = (requestid?: string, sender = lin) => sender.post<{ message: { id: number } }>('dialog/postchat', { ...message, requestid })
  const [first, second] = await Promise.all([post('a'), post('a')])
  expect(await post('a')).toEqual(first)
  expect([second, stored()]).toEqual([first, 1])

  await post('b')
  await post()
  await post()
  await post('a', phone(app, 3))
  expect(stored()).toBe(5)

  app.use(Dialect).choose('strict')
  await post('a')
  expect(stored()).toBe(6)
})

it('removes the oldest replies of an address when they exceed the limit, and outdated ones', async () => {
  const repeats = new IdempotentReplies()
  const work = vi.fn(async () => '长'.repeat(1_000_000))
  const ask = (id: number) => repeats.once(new Request('http://localhost', { method: 'POST' }), '10.0.0.1', 'robot/postchat', id, work)
  for (let id = 1; id <= 20; id++)
    await ask(id)
  await ask(20)
  expect(work).toHaveBeenCalledTimes(20)
  await ask(1)
  expect(work).toHaveBeenCalledTimes(21)

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3600_000 })
  await ask(1)
  vi.useRealTimers()
  expect(work).toHaveBeenCalledTimes(22)
})

it('a sign-in token signs its member in only once', async () => {
  const open = async (state: string) => (await callAsVisitor(app, `appconfig&state=${state}`)).member
  const state = app.use(SignInTokens).issue(2)
  expect(await open(state)).toMatchObject({ uid: 2, token: expect.stringMatching(/^\w{48}$/) })
  for (const spent of [state, 'made up', ''])
    expect(await open(spent)).toMatchObject({ uid: 0, token: '' })
})

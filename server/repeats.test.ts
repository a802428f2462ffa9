// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import { createApp } from './app'
import { messages } from './data/conversations'
import { phone } from './testing'

let app: ReturnType<typeof createApp>

// A new app for each test keeps the messages and request ids of one from counting in another.
beforeEach(() => {
  app = createApp()
})

const message = { cid: 2, highmode: 1, message: '<p>一次</p>' }
/**
 * Counts by text alone, so copies from every sender are included.
 */
const stored = () => app.data.count(messages, { message: message.message })

it('a repeated request gets the first answer, a new one its own', async () => {
  const lin = phone(app, 1)
  const post = (requestid?: string, sender = lin) => sender.post<{ message: { id: number } }>('dialog/postchat', { ...message, requestid })
  // Sent together, so the second can arrive before the first has its answer; it must still get the
  // same message id.
  const [first, second] = await Promise.all([post('a'), post('a')])
  expect(await post('a')).toEqual(first)
  expect([second, stored()]).toEqual([first, 1])

  await post('b')
  await post()
  await post()
  await post('a', phone(app, 3))
  // One for a, one for b, two without an id, which are never taken for repeats, and one for a from
  // member 3, since ids count per member.
  expect(stored()).toBe(5)
})

it('a hand-over signs its member in, once', async () => {
  const start = async (state: string) => {
    const reply = await app.fetch(new Request(`http://localhost/api/m/velmora?r=appconfig&state=${state}`))
    return (await reply.json() as { member: { uid: number, token: string } }).member
  }
  const state = app.handOvers.issue(2)
  expect(await start(state)).toMatchObject({ uid: 2, token: expect.stringMatching(/^\w{48}$/) })
  // The used state, an invented one and an empty one all start the app signed out instead of
  // failing.
  for (const spent of [state, 'made up', ''])
    expect(await start(spent)).toMatchObject({ uid: 0, token: '' })
})

// @vitest-environment node
import type { OrvaneServer } from '../app'
import { beforeEach, expect, it } from 'vitest'
import { messages } from '../data/conversations'
import { HandOvers } from '../signIn/handOvers'
import { phone, start, visit } from '../testing'

let app: OrvaneServer

beforeEach(() => {
  [app] = start()
})

const message = { cid: 2, highmode: 1, message: '<p>一次</p>' }
const stored = () => app.data.count(messages, { message: message.message })

it('a repeated request gets the first answer, a new one its own', async () => {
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
})

it('a hand-over signs its member in, once', async () => {
  const open = async (state: string) => (await visit(app, `appconfig&state=${state}`)).member
  const state = app.use(HandOvers).issue(2)
  expect(await open(state)).toMatchObject({ uid: 2, token: expect.stringMatching(/^\w{48}$/) })
  for (const spent of [state, 'made up', ''])
    expect(await open(spent)).toMatchObject({ uid: 0, token: '' })
})

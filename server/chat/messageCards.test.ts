// @vitest-environment node
import { expect, it } from 'vitest'
import type { ChatMessage } from '../../src/shared/chat'
import { createApp } from '../app'
import { phone } from '../testing'

it.each([
  ['operator.inviteRespond', { invite_id: 1, action: 'accept' }, 42, { status: 'accepted', binding_id: expect.any(Number) }],
])('%s works once, for the invited member only, and updates the card on both phones', async (route, answer, highmode, value) => {
  const app = createApp()
  const [lin, outsider, fish] = [phone(app, 1), phone(app, 2), phone(app, 4)]
  // Reads the dialog anew on each call, so the last check sees the card as stored and not an
  // earlier copy.
  const cardOfLin = async () => (await lin.get<{ messages: ChatMessage[] }>('dialog', { cid: 4, dialogtype: 'normal' })).messages.find(message => message.highmode === highmode)!
  // Sharing gives the outsider a copy of the card, so the error expected for them below isn't
  // merely due to their never having received one.
  await lin.post('dialog.share', { mid: (await cardOfLin()).id, cid: 2, type: 'normal' })
  expect(await outsider.get(route, answer)).toMatchObject({ type: 'error' })
  expect(await fish.get(route, answer)).toMatchObject({ type: 'error' })
  expect(await lin.get(route, answer)).toMatchObject({ type: 'success' })
  // The very answer that has just succeeded must fail now, because the invitation can be answered
  // only once.
  expect(await lin.get(route, answer)).toMatchObject({ type: 'error' })
  for (const { events } of [lin, fish])
    expect(events).toContainEqual(expect.objectContaining({ type: 'updatemessage', raw: expect.objectContaining({ highmode, special: expect.objectContaining({ value: expect.objectContaining(value) }) }) }))
  expect(JSON.parse((await cardOfLin()).message)).toMatchObject(value)
})

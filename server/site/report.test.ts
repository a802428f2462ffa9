// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { OrvaneServer } from '../app'
import { createApp } from '../app'
import { complaints } from '../data/complaints'
import { privateChatKey } from '../data/conversationKeys'
import { messages } from '../data/conversations'
import { uploads } from '../data/uploads'
import { phone } from '../testing'

let app: OrvaneServer
const complaint = { reason: '欺诈骗钱', description: '冒充客服要求转账', pics: ['a.png'] }

beforeEach(() => {
  app = createApp()
  // The row makes a.png member 1's own picture; no file is written.
  app.data.add(uploads, { uid: 1, path: 'a.png' })
})

it('accepts complaints only about messages that the member can read, and only with the member\'s own pictures', async () => {
  const own = app.data.find(messages, { key: privateChatKey(1, 2) })!.id
  const foreign = app.data.find(messages, { key: privateChatKey(3, 4) })!.id
  const complain = (fields: Record<string, unknown>) => phone(app, 1).post('report/post', { ...complaint, ...fields })

  expect(await complain({ type: 'message', id: own })).toMatchObject({ type: 'success' })
  // Each entry replaces fields of a valid complaint: a message between members 3 and 4, a picture
  // without an upload row, no picture, a description with three characters between its spaces, and
  // a type that plain objects inherit as a property name.
  for (const fields of [{ id: foreign }, { id: own, pics: ['b.png'] }, { id: own, pics: [] }, { id: own, description: '  四个字 ' }, { id: own, type: 'constructor' }])
    expect(await complain({ type: 'message', ...fields })).toMatchObject({ type: 'error' })
  // Six requests leave one row, so the five refused ones stored nothing.
  expect(app.data.rows(complaints)).toMatchObject([{ uid: 1, type: 'message', target: own, pics: ['a.png'] }])
})

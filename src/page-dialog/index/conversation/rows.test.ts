import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { mergePage } from './loadedRows'
import { hasTimeAbove, insertMessages, receiveMessages, settleMessage } from './rows'

function row(id: number | string, more: Partial<ChatMessage> & { unsent?: unknown } = {}) {
  return { id, uid: 2, highmode: 1, message: `<p>${id}</p>`, status: 1, isread: 0, ...more } as ChatMessage
}
const sending = row('temp1', { uid: 1, status: 0 })
const failed = row('temp2', { uid: 1, status: -1, message: '<p>A &amp; B</p>', unsent: { route: 'message', body: { message: '<p>A &amp; B</p>' }, after: 5 } })
const beach = { name: '沙滩', address: '滨海路 1 号' }
const failedPlace = row('temp2', { uid: 1, status: -1, highmode: 7, message: '', unsent: { route: 'location', body: { data: { ...beach, latitude: 30 } }, after: 5 } })
const ids = (rows: ChatMessage[]) => rows.map(({ id }) => id)

it.each([
  ['the newest', [row(1), row(2)], [row(3)], [1, 2, 3]],
  ['one that is already in the list', [row(1), row(2)], [row('2')], [1, '2']],
  ['an older page', [row(5), row(6)], [row(3), row(4), row(5)], [3, 4, 5, 6]],
  ['before a message that is still being sent', [row(1), sending], [row(2)], [1, 2, 'temp1']],
  ['after a failed message', [row(1), failed], [row(2)], [1, 'temp2', 2]],
])('adds a message: %s', (_, loaded, messages, expected) => expect(ids(insertMessages(loaded, messages))).toEqual(expected))

it('shows a sender\'s new name on older messages as well', () => {
  const rows = insertMessages([row(1, { nickname: '旧名' }), row(2, { uid: 3, nickname: '别人' })], [row(3, { nickname: '新名' })])
  expect(rows.map(({ nickname }) => nickname)).toEqual(['新名', '别人', '新名'])
})

it('keeps the member\'s own text of a recalled message', () => {
  const line = { highmode: 8, special: { type: 'revoked_by_admin', value: '' } }
  expect(insertMessages([row(1, { ...line, message: '你' })], [row(1, { ...line, message: '陈默' })])[0]).toHaveProperty('message', '你')
})

it('replaces the temporary row with the stored message, also when other rows were added or the message is already in the list', () => {
  expect(ids(settleMessage([row(1), sending, failed], 'temp1', row(2)))).toEqual([1, 'temp2', 2])
  expect(ids(settleMessage([row(1), row(2), sending], 'temp1', row(2)))).toEqual([1, 2])
  expect(settleMessage([{ ...sending, isread: 1 }], 'temp1', row(2))[0]).toMatchObject({ id: 2, isread: 1, key: 'temp1' })
})

it.each([
  ['the member’s own message', failed, row(9, { uid: 1, message: 'A &amp; B' }), [9]],
  ['the same text in an older message', failed, row(4, { uid: 1, message: 'A &amp; B' }), ['temp2', 4]],
  ['another text', failed, row(9, { uid: 1, message: '<p>A</p>' }), ['temp2', 9]],
  ['the same text of somebody else', failed, row(9, { message: 'A &amp; B' }), ['temp2', 9]],
  ['a location', failedPlace, row(9, { uid: 1, highmode: 7, message: '', special: { type: 'location', value: { ...beach, latitude: '30.0' } } }), [9]],
])('finds the stored copy of a message whose reply was lost: %s', (_, lost, message, expected) => expect(ids(receiveMessages([lost], [message], 1))).toEqual(expected))

it.each([
  ['that continues the loaded messages', [1, 2, 3, 4], [3, 5], 5, [1, 2, 3, 5], 1],
  ['after a long absence', [1, 2], [8, 9], 9, [8, 9], 8],
  ['that is older than a message from the socket', [1, 10], [1, 9], 9, [1, 9, 10], 1],
  ['without the failed message', [1, 2, 'temp2'], [1, 2], 2, [1, 2, 'temp2'], 1],
])('merges a page %s', (_, loaded, page, lastid, expected, firstid) => {
  const messages = page.map(id => row(id))
  const beside = mergePage({ messages: loaded.map(id => row(id)), firstid: Number(loaded[0]) }, { messages, firstid: page[0]!, lastid })
  expect([ids(insertMessages(beside.messages, messages)), beside.firstid]).toEqual([expected, firstid])
})

it('shows the time above the second row and after a gap of ten minutes', () => {
  const rows = [0, 1, 600, 1200].map((addtime, id) => row(id, { addtime }))
  expect([0, 1, 2, 3, 4].map(index => hasTimeAbove(rows, index))).toEqual([false, true, false, true, false])
})

/*
 * Checks how new messages merge into loaded rows, and where the time is shown, using minimal rows
 * that differ only in the fields a case needs.
 */
import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { type Row, hasTimeAbove, insertMessages } from './rows'

function row(id: number | string, more: Partial<Row> = {}) {
  return { id, uid: 2, highmode: 1, message: `<p>${id}</p>`, status: 1, isread: 0, ...more } as ChatMessage
}
const ids = (rows: ChatMessage[]) => rows.map(({ id }) => id)

// Ids are compared as strings, so '2' replaces 2 and the newer copy stays. 'temp1' follows 2 and
// sorts as 2.5, before 3.
it.each([
  ['the newest', [row(1), row(2)], [row(3)], [1, 2, 3]],
  ['one that is already in the list', [row(1), row(2)], [row('2')], [1, '2']],
  ['an older page', [row(5), row(6)], [row(3), row(4), row(5)], [3, 4, 5, 6]],
  ['around a line that only this phone has', [row(2), row('temp1', { after: 2 })], [row(1), row(3)], [1, 2, 'temp1', 3]],
])('adds a message: %s', (_, loaded, messages, expected) => expect(ids(insertMessages(loaded, messages))).toEqual(expected))

it('shows a sender\'s new name on older messages as well', () => {
  const rows = insertMessages([row(1, { nickname: '旧名' }), row(2, { uid: 3, nickname: '别人' })], [row(3, { nickname: '新名' })])
  expect(rows.map(({ nickname }) => nickname)).toEqual(['新名', '别人', '新名'])
})

// Both copies are recalled, so the loaded row wins.
it('keeps the member\'s own text of a recalled message', () => {
  const line = { highmode: 8, special: { type: 'revoked_by_admin', value: '' } }
  expect(insertMessages([row(1, { ...line, message: '你' })], [row(1, { ...line, message: '陈默' })])[0]).toHaveProperty('message', '你')
})

it('shows the time above the second row and after a gap of ten minutes', () => {
  // The gaps are 1, 599 and 600 seconds: index 1 counts as the second row, 599 is too short, and
  // 600 just suffices. Indexes 0 and 4 lack a neighbour or a row.
  const rows = [0, 1, 600, 1200].map((addtime, id) => row(id, { addtime }))
  expect([0, 1, 2, 3, 4].map(index => hasTimeAbove(rows, index))).toEqual([false, true, false, true, false])
})

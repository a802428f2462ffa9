/*
 * Checks how forwarded bundles are repaired, filtered and turned into error texts, using one group
 * bundle as the common base.
 */
import { expect, it } from 'vitest'
import { normalizeForwardBundle, normalizeForwardBundleResponse } from './forwardBundle'

const head = { title: '群聊的聊天记录', count: 7, src_type: 'group', src_chatid: '88' }
const rowsOf = (...snapshot: unknown[]) => normalizeForwardBundle(JSON.stringify({ ...head, snapshot }))?.snapshot

// The first row takes its id from `mid` and its gid 88 from the bundle's `src_chatid`. The second
// has 0 for both ids and is dropped, as is the text 'x'. An array isn't a usable `special`.
it('fills in the fields that a server has left out, and drops rows without an id', () => {
  expect(rowsOf({ mid: 15 }, { id: '0', mid: 0 }, 'x', { id: 9, gid: 5, special: ['x'] }, { id: 3, special: { type: 'superface', value: 'smile' } })).toMatchObject([
    { id: 15, mid: 15, gid: 88, message: '', special: { type: 'normal', value: '' } },
    { id: 9, gid: 5, special: { type: 'normal', value: '' } },
    { id: 3, special: { type: 'superface', value: 'smile' } },
  ])
})

it('reads numbers that a server writes as text', () => {
  expect(rowsOf({ id: '3', uid: '1', highmode: '4', addtime: '60' })).toMatchObject([{ id: 3, uid: 1, highmode: 4, addtime: 60 }])
})

// The head claims 7 messages, but one of the two rows has an id, so the count becomes 1.
it('counts the valid messages, or returns an error text when there are none', () => {
  const reply = (message: unknown, type = 'success') => normalizeForwardBundleResponse({ type, message })
  expect(reply({ ...head, snapshot: [{ id: 1 }, {}] }).bundle?.count).toBe(1)
  expect([reply({ ...head, snapshot: [{}] }), reply('消息不存在', 'error'), normalizeForwardBundleResponse(undefined)].map(({ error }) => error))
    .toEqual(['聊天记录暂无可显示内容', '消息不存在', '聊天记录加载失败'])
})

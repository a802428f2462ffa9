/*
 * Checks how `readPage` finds rows, total and the end of the list in differently nested replies,
 * and which texts stand in for missing values.
 */
import { expect, it } from 'vitest'
import { detailText, lockText, sourceText } from './texts'
import { readPage } from './useDetails'

const success = { message: '', type: 'success' }
const rows = (count: number) => Array.from({ length: count }, (_, id) => ({ id }))

// The last column is `more`: false ends the list, undefined leaves it open. Seven rows are short
// of the default page of 15, but they fill a page whose own `pagesize` is 7.
it.each([
  ['a page of a total', { data: { list: rows(7), total: '31' } }, 7, 31, undefined],
  ['a full page without a total', { redirect: { list: rows(15) } }, 15, undefined, undefined],
  ['a short page without a total', { redirect: { list: rows(7) } }, 7, undefined, false],
  ['a page within a text', { result: JSON.stringify({ data: { list: rows(7), pagesize: 7 } }) }, 7, undefined, undefined],
  ['a text that is no page', { data: 'broken' }, 0, undefined, false],
])('reads %s', (_, reply, count, total, more) => {
  const page = readPage({ ...success, ...reply })
  expect([page.rows.length, page.total, page.more]).toEqual([count, total, more])
})

it('sorts rows that are sent as a record by position', () => {
  const list = { 10: { value_num: 10 }, 2: { value_num: 2 }, x1: { value_num: 0 }, 1: { value_num: 1 } }
  // Compares the first three only, as 'x1' has no numeric position.
  expect(readPage({ ...success, data: { list } }).rows.map(({ value_num }) => value_num).slice(0, 3)).toEqual([1, 2, 10])
})

it('formats the source and the state of points', () => {
  expect([{ detail_text: ' 停留 ', day_ad_index: 3 }, { detail_text: '', day_ad_index: 3 }, { day_ad_index: 0 }].map(detailText)).toEqual(['停留', '当天第3个广告奖励', '—'])
  expect([{ from_uid: 88, from_nickname: '', task_layer: 2 }, { from_uid: 0, task_layer: 2 }, { from_uid: 8, from_nickname: '小满' }, {}].map(sourceText)).toEqual(['88，第2个广告', '第2个广告', '小满（8）', '—'])
  // Only a missing `is_lock` gives a dash, whereas 0 means frozen.
  expect([{}, { is_lock: 1 }, { is_lock: 0 }].map(lockText)).toEqual(['—', '已解锁', '冻结'])
})

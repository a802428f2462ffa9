/*
 * Checks that `intoBlocks` keeps the objects of unchanged blocks when the list grows at both ends.
 */
import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { intoBlocks } from './blocks'

const rows = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => ({ id: from + at, addtime: 0 }) as ChatMessage)

it('renders only the changed blocks again when messages are added below and above', () => {
  const loaded = rows(101, 140)
  const before = intoBlocks(loaded)
  // The 40 old rows form blocks starting at 101, 116 and 131. Row 141 joins the last one, so only
  // the block at 116 stays.
  const after = intoBlocks([...rows(91, 100), ...loaded, ...rows(141, 141)], before)
  expect(after.flatMap(block => block.rows.map(({ key }) => key))).toEqual([...rows(91, 141)].map(({ id }) => id))
  // The first block changes, because the time above its second row disappears.
  expect(after.filter(block => before.includes(block))).toEqual(before.slice(1, -1))
})

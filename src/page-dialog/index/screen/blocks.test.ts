import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { intoBlocks } from './blocks'

const rows = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) => ({ id: from + at, addtime: 0 }) as ChatMessage)

it('draws anew only the block that a message joins, also when older ones come in above', () => {
  const held = rows(101, 140)
  const before = intoBlocks(held)
  const after = intoBlocks([...rows(91, 100), ...held, ...rows(141, 141)], before)
  expect(after.flatMap(block => block.rows.map(({ key }) => key))).toEqual([...rows(91, 141)].map(({ id }) => id))
  // The time above the second row goes with the first block.
  expect(after.filter(block => before.includes(block))).toEqual(before.slice(1, -1))
})

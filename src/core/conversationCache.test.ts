/*
 * Tests which storage keys survive a new configuration, and which conversation copies are dropped
 * once there are more than the limit.
 */
import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import { type ConversationCache, MAX_COPIES, keepCopy } from './conversationCache'
import { isKeptOnReload } from './persistentKeys'
import { homeSnapshotKey } from './storageKeys'

it.each([
  ['a draft', 'MessageTempnormal5_7_1', true],
  ['an unsent message', 'outbox_temp1_1', true],
  ['the mark of a cleared chat', 'cleared_normal_5_7_1', true],
  ['the copy of a conversation', 'group_5_7_1', false],
])('knows whether %s outlives a new configuration', (_, key, stays) => {
  expect(isKeptOnReload(key)).toBe(stays)
})

// With a limit of 50 there are 60 copies, and the list runs from 60 down to 1. Opening 3 puts it
// in front of 60 to 12, so the others up to 11 go. Opening 12 only moves it forward; opening 1
// makes 51 and pushes out 13.
it('keeps the copies of the conversations that were opened last, and of an earlier version those at the top of the list', () => {
  const copies = () => storage.keys().filter(key => key.startsWith('normal_')).map(key => Number(key.split('_')[1])).sort((one, other) => one - other)
  const cids = Array.from({ length: MAX_COPIES + 10 }, (_, at) => at + 1)
  cids.forEach(cid => storage.set(`normal_${cid}_0_1`, {}))
  storage.set(homeSnapshotKey(0), { dialogs: [...cids].reverse().map(cid => ({ type: 'normal', cid })) })
  const copy = {} as ConversationCache
  keepCopy('normal', 3, copy)
  expect(copies()).toEqual([3, ...cids.slice(11)])
  keepCopy('normal', 12, copy)
  keepCopy('normal', 1, copy)
  expect(copies()).toEqual([1, 3, 12, ...cids.slice(13)])
})

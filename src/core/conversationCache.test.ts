import { expect, it } from 'vitest'
import { storage } from '@/platform/storage'
import './conversationCache'
import { isKeptOnReload } from './persistentKeys'

it.each([
  ['a draft', 'MessageTempnormal5_7_1', '你好', true],
  ['a conversation with a failed message', 'normal_5_7_1', { message: [{ id: 9, status: 1 }, { id: 'temp1', status: -1 }] }, true],
  ['one that was emptied', 'normal_5_7_1', { message: [], cleared: 9 }, true],
  ['a conversation that the server knows', 'group_5_7_1', { message: [{ id: 9, status: 1 }] }, false],
])('knows whether %s outlives a new configuration', (_, key, value, stays) => {
  storage.set(key, value)
  expect(isKeptOnReload(key)).toBe(stays)
})

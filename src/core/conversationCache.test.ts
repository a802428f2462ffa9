import { expect, it } from 'vitest'
import './conversationCache'
import { isKeptOnReload } from './persistentKeys'

it.each([
  ['a draft', 'MessageTempnormal5_7_1', true],
  ['an unsent message', 'outbox_temp1_1', true],
  ['the mark of a cleared chat', 'cleared_normal_5_7_1', true],
  ['the copy of a conversation', 'group_5_7_1', false],
])('knows whether %s outlives a new configuration', (_, key, stays) => {
  expect(isKeptOnReload(key)).toBe(stays)
})

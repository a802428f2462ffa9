/*
 * Checks who may recall a message and in which role. Each row overrides fields of the same
 * recallable message or of its viewer, and a fixed `now` makes the age limit exact to the second.
 */
import { expect, it } from 'vitest'
import { canRecall, kinds } from './chat'

const now = 10_000
/**
 * Sent at 9880, so its age is exactly the 120 s that are still allowed.
 */
const own = { uid: 7, highmode: kinds.text as number, addtime: now - 120 }

it.each([
  ['own, 120 s old', {}, {}, 'self'],
  ['own, 121 s old', { addtime: now - 121 }, {}, undefined],
  ['own, not stored yet', { addtime: 0 }, {}, undefined],
  ['an own red packet', { highmode: kinds.redpacket }, {}, undefined],
  ['another\'s', { uid: 8 }, {}, undefined],
  ['another\'s red packet, for a manager', { uid: 8, addtime: 1, highmode: kinds.redpacket }, { isManager: true }, 'admin'],
  ['a system line, for a manager', { highmode: kinds.system }, { isManager: true }, undefined],
  ['nobody\'s, for a manager', { uid: 0 }, { isManager: true }, undefined],
])('recalling a message: %s', (_, message, viewer, mode) => {
  expect(canRecall({ ...own, ...message }, { userId: 7, ...viewer }, now)).toBe(mode)
})

/*
 * Checks the warnings for a peer and the share of messages on which one of them depends.
 */
import { expect, it } from 'vitest'
import { peerPrivateInteractionPercent, riskLines } from './risk'

const stranger = { isFriend: false }

// The shares 30 and 40 lie on both sides of the limit, and exactly 30 is still unsuspicious. Each
// row names only the lines that are true; the rest are expected to be false.
it.each([
  ['a friend', { isFriend: true }, 90, {}],
  ['a peer who isn\'t loaded yet', {}, 90, {}],
  ['a stranger with few messages', stranger, 30, { addFriend: true }],
  ['a stranger with many messages', stranger, 40, { unverified: true }],
  ['a verified stranger', { ...stranger, isAuthenticated: true }, 90, { addFriend: true }],
  ['a banned stranger', { ...stranger, isBanned: true }, 0, { banned: true }],
  ['a banned friend', { isFriend: true, isBanned: true }, 90, { banned: true }],
])('warns of %s', (_, facts, percent, lines) => {
  expect(riskLines(facts, percent)).toEqual({ addFriend: false, unverified: false, banned: false, ...lines })
})

it('counts only messages of the two members, without system lines and recalled ones', () => {
  const say = (uid: number, highmode = 1, type = 'normal') => ({ uid, highmode, special: { type, value: '' } })
  // Three of the six messages count, one of them from member 2: 1 / 3 rounds to 33.
  expect(peerPrivateInteractionPercent([say(1), say(1), say(2), say(0), say(2, 8), say(2, 1, 'revoked')], 1, 2)).toBe(33)
  expect(peerPrivateInteractionPercent([say(0)], 1, 2)).toBeUndefined()
})

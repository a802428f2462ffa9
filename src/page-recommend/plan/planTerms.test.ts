/*
 * Tests the way from a configuration to its terms, the reason against joining and the first
 * notice, and apart from that the reading of pictures. Each joining case lays its changes over a
 * configuration that lets the member join, so the expected text comes from those changes.
 */
import { expect, it } from 'vitest'
import { readPictures } from './pictures'
import { configOf, joinError, noticeOf, readTerms } from './planTerms'

/**
 * The balance equals the price, which is just enough: 10 of 10 passes, 9 doesn't.
 */
const ready = { card_points: 10, user_points: 10, allow_card_pool: 1, authenticated: 1 }

it.each([
  ['nothing in the way', {}, ''],
  ['too few points', { user_points: 9 }, '您的福袋不足，需要10福袋，当前仅有9福袋'],
  ['an unknown balance', { user_points: undefined }, '您的福袋不足，需要10福袋，当前仅有0福袋'],
  ['no verified name', { authenticated: 0 }, '加入名片池需要先完成实名认证'],
  ['no verified name where none is required', { authenticated: 0, cardpool_require_realname: 0 }, ''],
  ['too low a level', { allow_card_pool: 0, member_upgrade_required: 1 }, '请先升级会员等级'],
  ['a member of the pool', { in_card_pool: 1 }, '您已经加入名片池，无需重复申请'],
  ['an agreement to be read', { join_agreement_name: '协议', join_agreement_url: 'a.test' }, '请先阅读并同意用户注册协议'],
  ['an agreement without an address', { join_agreement_name: '协议' }, ''],
])('with %s, joining is refused as "%s"', (_, changes, error) => {
  // `false` means that the member hasn't agreed, which matters only if the agreement has both a
  // title and an address.
  expect(joinError(readTerms(configOf({ data: { ...ready, ...changes } })), false)).toBe(error)
})

// `redirect` wins field by field: 2 replaces 1, while the name still comes from `data`. A member
// without a verified name is told about the verification first.
it('prefers the configuration in `redirect`, and shows the most urgent notice', () => {
  expect(configOf({ data: { card_points: 1, points_name: '豆' }, redirect: { card_points: 2 } })).toMatchObject({ card_points: 2, points_name: '豆' })
  expect(configOf({ data: [], redirect: '' })).toMatchObject({ card_points: 0, points_name: '' })
  expect(noticeOf(readTerms(configOf({ data: { in_card_pool: 1 } })))?.text).toContain('实名')
  expect(noticeOf(readTerms(configOf({ data: { ...ready, in_card_pool: 1 } })))?.type).toBe('success')
})

// Blank addresses and other types are dropped. A carousel with unreadable content yields nothing,
// but one without content is read as a single picture.
it.each([
  [{ a: { pic: ' x ' }, b: { image: 'y', url: ' u ' } }, ['x', 'y']],
  [[{ type: 'carousel', content: '[{"pic":"x"},{"pic":" "},{"pic":"y"}]' }, { type: 'adview', pic: 'z' }], ['x', 'y']],
  [[{ type: 'carousel', content: '[{' }, { type: 'carousel', pic: 'x' }, null], ['x']],
  ['x', []],
])('finds the pictures in %j', (entries, pictures) => expect(readPictures(entries).map(({ pic }) => pic)).toEqual(pictures))

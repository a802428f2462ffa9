/*
 * Checks how a shared link is classified, labelled and opened by id, starting from raw values as
 * they arrive in a message.
 */
import { expect, it } from 'vitest'
import type { ChatMessage } from '@/shared/chat'
import { hasGroupCover, lookOf, momentOf, shareCardOf, shareCardTag, shareFromUser } from './shareCard'

const card = (value: object) => shareCardOf({ special: { type: 'shareinfo', value } } as ChatMessage)
const moment = { style: 'large', extra: 'share-moment-card' }

// The order of the checks matters: a group page wins over the title of a call, and type "group"
// without a page is only a link.
it.each([
  ['reading', { ...moment }],
  ['reading', { style: 'large', page: 'x?rd=group%2Fcourse-detail' }],
  ['picture', { style: 'large', title: '视频通话' }],
  ['group', { page: '/page-group/detail?gid=8', title: '视频通话' }],
  ['link', { type: 'group' }],
  ['call', { style: 'link', title: ' 视频通话 ' }],
  ['file', { page: 'a', extra: 'share-file-card' }],
  ['link', { page: 'a' }],
])('draws a %s card for %j', (look, value) => expect(lookOf(card(value))).toBe(look))

// A blank `momentNick` is trimmed to nothing, so the next source supplies the name.
it.each([
  [{ momentNick: 'Mei', fromUser: 'Lin' }, 'Mei'],
  [{ momentNick: ' ', fromUser: 'Lin' }, 'Lin'],
  [{ desc: '来自北岛的精彩分享' }, '北岛'],
  [{}, '好友'],
])('returns the author of a moment: %j', (value, name) => {
  expect(shareFromUser(card({ ...moment, ...value }))).toBe(name)
  expect(shareCardTag(card({ ...moment, ...value }))).toBe(`${name}的朋友圈动态`)
})

// An `albumId` of 0 counts as absent. `raid=15` doesn't match, because `aid` must directly follow
// "?" or "&", so the 6 from `url` is used.
it.each([
  [{ albumId: '4', page: 'a?aid=15' }, 4],
  [{ albumId: 0, page: 'a?b=1&aid=15' }, 15],
  [{ page: 'a?raid=15', url: 'b?aid=6' }, 6],
  [{}, 0],
])('reads the id of a moment from %j', (value, aid) => expect(momentOf(card(value))).toBe(aid))

// Only file names are compared, without host, folder or query.
it('ignores the default group picture', () => {
  expect(hasGroupCover(card({ cover: 'https://a.test/x/default.png?v=2' }), '/default.png')).toBe(false)
  expect(hasGroupCover(card({ cover: '/g.png' }), '/default.png')).toBe(true)
  expect(card({ pics: '["a"," ","b"]' }).pics).toEqual(['a', 'b'])
})

/*
 * Checks `classifyMiniProgramCodePayload` with a table of texts and expected results. The small
 * builders return pairs of type and payload with the usual defaults filled in, so each row spells
 * out only what is special about it. The rows cover bare scenes, links to groups and member cards,
 * contact cards, and finally other mini programs.
 */
import { expect, it } from 'vitest'
import { classifyMiniProgramCodePayload } from './classify'

const site = 'https://site.test/pages'
const card = `${site}/member/index?uid=7`
/**
 * With `times` at 3 the card is encoded once more than the two decodings of a single `plainText`
 * call, so that row relies on the parsers applying it repeatedly.
 */
const encoded = (text: string, times = 1): string => times ? encoded(encodeURIComponent(text), times - 1) : text

/**
 * The inviter defaults to the referrer, as in `groupCode`: `g12f34` gives 34 for both, and a link
 * with only `invite_uid=3` gives 3 for both.
 */
const group = (gid: number, fromuid: number, invite_uid = fromuid, scene = '') =>
  ['velmora', { ownership: 'velmora', kind: 'group', gid, fromuid, invite_uid, invite_source: 'scan', scene }] as const
const member = (uid: number, scene = '', fromuid = uid) =>
  ['velmora', { ownership: 'velmora', kind: 'member', uid, fromuid, scene }] as const
const contact = (raw: string, source: string, profileId = '') =>
  ['wechat_contact_card', { payload: raw, profileId, source, raw }] as const
/**
 * The partial match spares the rows from repeating `raw`; null stays null and is compared exactly.
 */
const other = (payload: Record<string, string> | null) => ['third_party', payload && expect.objectContaining(payload)] as const
const unknown = ['unknown', null] as const

// Several rows fix the precedence. `uid=7&scene=g1f2` is group 1, because a scene beats the card's
// own parameters. A card nested in `q` with `uid=7&fromuid=3` is member 7 referred by 3, because
// `fromuid` names the member only when nothing else does.
it.each([
  ['g12f34', group(12, 34, 34, 'g12f34')],
  ['g12f0', group(12, 0, 0, 'g12f0')],
  ['g0f34', unknown],
  [' u7 ', member(7, 'u7')],
  ['u0', unknown],
  ['f9', unknown],
  ['', unknown],
  [undefined, unknown],
  ['100%', unknown],

  [encoded(card, 3), member(7)],
  [`${card}&amp;fromuid=12abc`, member(7, '', 12)],
  [`${site}/member/index?fromuid=5`, member(5)],
  ['https://site.test/#/page-group/detail?cid=9&invite_uid=3', group(9, 3)],
  ['group.detail?gid=9&cid=8&fromuid=2&invite_uid=3', group(9, 2, 3)],
  [`${site}/mall/index?scene=u6`, member(6, 'u6')],
  [`${site}/member/index?uid=7&scene=g1f2`, group(1, 2, 2, 'g1f2')],
  [`https://a.test/?q=${encoded(card)}`, member(7)],
  [`https://a.test/?q=${encoded(`${card}&fromuid=3`)}`, member(7, '', 3)],
  ['https://a.test/?q=u5', member(5, 'u5')],
  ['https://a.test/?path=g3f4', group(3, 4, 4, 'g3f4')],
  ['weapp:wx123456,pages/a?scene=u5', member(5, 'u5')],

  ['weixin://contacts/profile/wxid_1?x=1', contact('weixin://contacts/profile/wxid_1?x=1', 'profile_scheme', 'wxid_1')],
  ['weixin://contacts/profile/', unknown],
  ['HTTPS://U.wechat.com/abc', contact('HTTPS://U.wechat.com/abc', 'u_wechat')],
  ['https://weixin.qq.com/R/abc', contact('https://weixin.qq.com/R/abc', 'weixin_r')],
  ['https://weixin.qq.com/q', contact('https://weixin.qq.com/q', 'weixin_q')],
  ['https://weixin.qq.com/queue', unknown],
  ['https://u.wechat.com.evil.test/abc', unknown],

  ['weapp:wx123456,pages/a,gh_abc', other({ appId: 'wx123456', path: 'pages/a', originalId: 'gh_abc', webUrl: '' })],
  ['weapp:wx12345,pages/a', other(null)],
  ['https://a.test/?shortlink=x', other({ shortLink: 'x' })],
  ['https://a.test/?app_id=wx1234567&page=p', other({ appId: 'wx1234567', path: 'p' })],
  ['WXPAGE:abc', other(null)],
  ['gh_abc of a mini one', other(null)],
  ['gh_abc', unknown],
  ['小程序 wx0123456789ABCDEF', other(null)],
  ['https://a.test/', unknown],
])('%j', (text, [type, payload]) => {
  expect(classifyMiniProgramCodePayload(text)).toEqual({ type, payload })
})

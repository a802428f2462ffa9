// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { MemberProfile } from '../../src/page-member/index/member.dto'
import type { DialogRow } from '../../src/shared/chat'
import type { OrvaneServer } from '../app'
import { changeMember, findMember } from '../data/members'
import { friendships } from '../data/relations'
import { type Phone, phone, start } from '../testing'

let app: OrvaneServer
let lin: Phone
let hu: Phone

beforeEach(() => {
  // `lin` is member 1 and `hu` is member 6. They aren't friends at the start, which several tests
  // rely on.
  [app, lin, hu] = start(1, 6)
})

/**
 * Loads the card of `uid` as `of` sees it. Opening a card also has an effect: it marks a waiting
 * request from that member as seen.
 */
const card = (of: Phone, uid: number) => of.get<MemberProfile>('member', { uid })
/**
 * Finds the conversation with a member, whose uid is the `cid`. The type is compared too, since
 * `cid` alone doesn't tell the kinds of conversation apart. The result is undefined if the list
 * has no such row.
 */
const row = async (of: Phone, cid: number) => (await of.get<{ dialogs: DialogRow[] }>('appmaindialogs')).dialogs.find(dialog => dialog.cid === cid && dialog.type === 'normal')
const apply = (of: Phone, uid: number, fields = {}) => of.post('member.makefriend', { uid, applyfriend: 'true', note: '我是老胡', remark: '小林', ...fields })

it('makes two members friends after an accepted request, and notifies both', async () => {
  expect(await apply(hu, 1)).toMatchObject({ type: 'success', message: '申请已发送' })
  // The second call only edits the pending request, so the single event below proves that it
  // notifies nobody again.
  await apply(hu, 1)
  expect(lin.events).toEqual([{ type: 'makefriend', uid: 6, nickname: '老胡修车' }])
  const newfriends = async () => (await lin.get<{ newfriends: number }>('appmain')).newfriends
  // Another request is waiting from the start, and the one from `hu` makes two although it was
  // sent twice. Opening his card then brings the number down to 1.
  expect(await newfriends()).toBe(2)
  expect(await card(lin, 6)).toMatchObject({ friend: { status: 0 }, tofriend: { apply: 1, note: '我是老胡' } })
  expect(await newfriends()).toBe(1)

  expect(await lin.get('member.makefriend', { uid: 6, confirmfriend: 'yes' })).toMatchObject({ type: 'success' })
  // `lin` has sent no request and therefore has no remark for `hu`, while his remark was kept with
  // his request and moves to the friendship.
  expect(await card(lin, 6)).toMatchObject({ friend: { status: 1, remark: '' }, tofriend: { apply: 0 }, actions: { makefriend: false } })
  expect(await card(hu, 1)).toMatchObject({ friend: { status: 1, remark: '小林' } })
  expect(hu.events).toMatchObject([
    { type: 'friend.contacts.changed', peer: 1 },
    { type: 'dialog', dialogid: 1, fromPage: 'makeFriend', fromUid: 1 },
  ])
  // The greeting is sent in the name of the member who accepts, so it is unread only for `hu`. His
  // row carries his remark as its title.
  expect([await row(lin, 6), await row(hu, 1)]).toMatchObject([{ noread: 0 }, { noread: 1, message: '你们已经是好友了，开始聊天吧！', title: '小林' }])
})

it('enforces the friend limits of both members', async () => {
  await apply(hu, 1)
  const { data } = app
  // Adds 500 friends on the side of member 1 only, enough to reach the limit of the basic level
  // whatever friends she has already.
  data.db.insert(friendships).values(Array.from({ length: 500 }, (_, index) => ({ uid: 1, fuid: 3000 + index }))).run()
  // The text names the member whose list is full, here `lin` in both calls.
  const full = { type: 'error', message: '林晓雨的会员等级最多可添加500个好友' }
  const accept = () => lin.get('member.makefriend', { uid: 6, confirmfriend: 'yes' })
  expect([await apply(lin, 5), await accept()]).toMatchObject([full, full])
  // Level 2 has `friends: 0`, which means no limit. The same request can be accepted now, so the
  // refusal before has left it waiting.
  changeMember(data, findMember(data, 1)!, { groupid: 2 })
  expect(await accept()).toMatchObject({ type: 'success' })
})

it('ends a friendship for both, and clears the conversation only for the member who ended it', async () => {
  const chen = phone(app, 2)
  expect(await lin.get('member.rmfriend', { uid: 2 })).toMatchObject({ type: 'success' })
  expect(await card(chen, 1)).toMatchObject({ friend: { id: 0, status: 0 } })
  // The row leaves the list of `lin`, and opening the conversation again shows her no old
  // messages. `chen` keeps his.
  expect(await row(lin, 2)).toBeUndefined()
  expect(await lin.get('dialog', { cid: 2, type: 'normal' })).toMatchObject({ messages: [] })
  expect((await chen.get<{ messages: unknown[] }>('dialog', { cid: 1, type: 'normal' })).messages).not.toEqual([])
})

it('blocks and unblocks strangers and friends', async () => {
  // Each pair holds a uid and the friend status before the block: member 2 is a friend, member 6 a
  // stranger.
  for (const [uid, before] of [[2, 1], [6, 0]] as const) {
    await lin.get('member.shielding', { uid })
    expect(await card(lin, uid)).toMatchObject({ friend: { status: 0, fuid: uid }, actions: { makefriend: false, sendmsg: false } })
    // The id above 0 is how the page tells a blocked member from a stranger, as both have status
    // 0.
    expect((await card(lin, uid)).friend.id).toBeGreaterThan(0)
    // Member 6 is refused because of the block. For member 2 the existing friendship already
    // refuses the request, since blocking doesn't end it.
    expect(await apply(phone(app, uid), 1)).toMatchObject({ type: 'error' })
    // The same route lifts the block. The friend has status 1 again without a new request.
    await lin.get('member.shielding', { uid })
    expect(await card(lin, uid)).toMatchObject({ friend: { status: before } })
  }
})

it('shows labels only to the member who assigned them', async () => {
  await lin.post('friendlabel.save', { action: 'save_label', name: '同学', fuids: '2' })
  const labels = async (of: Phone, uid: number) => (await card(of, uid)).member.friend_label_summary
  expect(await labels(lin, 2)).toContain('同学')
  // The label also appears on the card of `lin` herself, as she is the one who assigned it.
  expect(await labels(lin, 1)).toContain('同学')
  // Neither another member nor the labelled one gets to see it.
  expect([await labels(phone(app, 3), 2), await labels(phone(app, 2), 1)].join()).not.toContain('同学')
})

it('shows a WeChat code to friends, and to strangers who have received it as a card', async () => {
  const code = async () => (await card(hu, 2)).member.wechat_qrcode
  expect((await card(lin, 2)).member.wechat_qrcode).toBeTruthy()
  // `hu` is no friend of member 2, so the code is empty for him until he receives the card.
  expect(await code()).toBe('')
  const share = (of: Phone, cid: number) => of.post('friend.card', { cid, dialogtype: 'normal', uid: 2, mode: 'wechat' })
  expect(await share(hu, 7)).toMatchObject({ type: 'error' })
  // `lin` may pass the code on as a friend of member 2. Receiving it is enough for `hu` to see it
  // on the profile, without a friendship.
  expect(await share(lin, 6)).toMatchObject({ type: 'success' })
  expect(await code()).toBeTruthy()
})

it('returns the follow status of both sides', async () => {
  // The steps build on each other, and each status is seen from the member who acts: 1 for
  // following, 3 for mutual, and 2 when only the other side still follows.
  const steps = [[lin, 'follow', 7, 1], [phone(app, 7), 'follow', 1, 3], [lin, 'unfollow', 7, 2]] as const
  for (const [who, action, fuid, follow_status] of steps)
    expect(await who.post(`follow.${action}`, { fuid })).toMatchObject({ type: 'success', follow_status })
  expect(await card(lin, 7)).toMatchObject({ member: { is_fan: true, is_following: false, is_mutual: false, fans_count: 0 } })
})

it.each([
  ['accept a request that doesn\'t exist', 'member.makefriend', { uid: 7, confirmfriend: 'yes' }],
  ['remove a member who is no friend', 'member.rmfriend', { uid: 7 }],
  ['block oneself', 'member.shielding', { uid: 1 }],
  ['show a member who doesn\'t exist', 'member', { uid: 99 }],
])('refuses to %s', async (_, route, query) => {
  // The calls run as member 1, which makes `uid: 1` the attempt to block oneself.
  expect(await lin.get(route, query)).toMatchObject({ type: 'error' })
})

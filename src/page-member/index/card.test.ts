/*
 * Checks the card's logic without a page or a server: the texts of the rows, the facts, the follow
 * button and changes of the relation. Cards come from `withCardDefaults`, so a case names just the
 * fields it needs. The viewer has uid 1 and the member uid 2 unless a case overrides the viewer.
 * The request functions are mocks; the last group resets them along with `core` and Pinia, because
 * its cases count calls.
 */
import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { core } from '@/core'
import { get } from '@/core/requests'
import { initialState } from '@/core/state'
import type { ChatMessage } from '@/shared/chat'
import { followButton, relationOf } from '@/utils/members/follow'
import { factOf, interactionRate, isVerified } from './facts'
import type { MemberProfile } from './member.dto'
import { isBlocked, withCardDefaults } from './profile'
import { cardRows } from './rows'
import { withRelation } from './useFollow'
import { useRelation } from './useRelation'

// Vitest hoists this above the imports, so modules that import the requests get the mocks. They
// return undefined until a test gives `get` an answer.
vi.mock('@/core/requests', () => ({ ask: vi.fn(), get: vi.fn(), post: vi.fn(), request: vi.fn(), serve: vi.fn() }))

const VIEWER = 1
const person = { uid: 2, userid: '', nickname: '陈默', avatar: '', gender: 0 }
const everything = { sendmsg: true, makefriend: true, moments: true, shielding: true, transfer: true, report: true }

describe('the rows of a card', () => {
  const actions = { mention: vi.fn(), shareCard: vi.fn(), shareWechatCard: vi.fn(), clearHistory: vi.fn(), doshielding: vi.fn() }
  const friend = { id: 1, fuid: 2, status: 1, muted: 0, remark: '' }
  const blocked = { ...friend, status: 0 }
  const group = { id: 101, ismanager: false, protective: true }
  const member = { ...person, msn: 'chen', wechat_qrcode: 'q.png' }

  // `card` is spread after `actions`, so a case can replace the permissions. The groups are
  // flattened, and just the texts and their order are compared.
  const rows = (card: Partial<MemberProfile>, view = {}) => cardRows(
    { card: withCardDefaults({ member, actions: everything, ...card }), viewer: VIEWER, fg: 0, fromDialog: false, hasLocalChat: false, ...view },
    actions,
  ).flat().map(({ text }) => text)

  // Friendship lifts the protection: in group 101 the stranger's card keeps three rows, the
  // friend's nine. 微信号 needs friendship as well as `msn`, so the blocked member's card lacks it. @
  // TA needs both `fg` and `fromDialog`, which only the third case has.
  it.each([
    ['a friend', { friend }, {}, ['好友标签', '好友相册', 'Orvane小店', '微信号', '品牌链接', '转账', '分享Orvane名片', '分享微信名片', '拉黑此用户']],
    ['a stranger', {}, { hasLocalChat: true }, ['好友相册', 'Orvane小店', '品牌链接', '转账', '分享Orvane名片', '分享微信名片', '清空聊天记录', '拉黑此用户']],
    ['a stranger in a protective group', { group }, { fg: 101, fromDialog: true }, ['品牌链接', '@ TA', '拉黑此用户']],
    ['a friend in a protective group', { group, friend }, { fg: 101 }, ['好友标签', '好友相册', 'Orvane小店', '微信号', '品牌链接', '转账', '分享Orvane名片', '分享微信名片', '拉黑此用户']],
    ['a blocked member', { friend: blocked, actions: { ...everything, moments: false, transfer: false } }, {}, ['Orvane小店', '品牌链接', '分享Orvane名片', '分享微信名片', '取消拉黑']],
    ['oneself', {}, { viewer: 2 }, ['好友标签', '好友相册', 'Orvane小店', '品牌链接']],
  ])('%s', (_, card, view, expected) => expect(rows(card, view)).toEqual(expected))
})

describe('facts on a card', () => {
  const message = (uid: number, more = {}) => ({ uid, highmode: 1, ...more }) as ChatMessage
  // For viewer 1 and member 2, the first three count; uid 0, highmode 8, the revoked message and
  // uid 3 drop out. One of three is the member's, hence 33%.
  const chat = [message(2), message(1), message(1), message(0), message(2, { highmode: 8 }), message(2, { special: { type: 'revoked' } }), message(3)]

  // The server's count wins over the same chat (2 of 8 is 25%), and a missing or empty rate ends
  // as `--`.
  it.each([
    ['the server’s count', { interaction_total_count: 8, interaction_peer_count: 2 }, chat, '25%'],
    ['this phone’s messages', { interactionRate: '--' }, chat, '33%'],
    ['the server’s rate', { interactionRate: '40' }, [], '40%'],
    ['nothing', {}, [], '--'],
    ['an empty rate', { interactionRate: '' }, [], '--'],
  ])('the interaction rate from %s', (_, counts, messages, rate) => {
    expect(interactionRate({ ...person, ...counts }, VIEWER, messages)).toBe(rate)
  })

  it('the name is verified unless the server says otherwise', () => {
    const verified = (value?: string) => isVerified(withCardDefaults({ profiles: value === undefined ? [] : [{ title: '实名认证', value }] }))
    expect([verified('已认证'), verified(''), verified('尚未认证'), verified()]).toEqual([true, true, false, undefined])
  })

  // Blank tags are dropped before the cut to three, so the gap after 作家 takes no place and 歌手
  // falls out.
  it('an occupation by its first three tags', () => {
    expect(factOf({ title: '职业', value: '其他' }, { ...person, occupation_tags: '教师, 作家 ,,司机,歌手' })).toEqual({ title: '身份角色', value: '教师、作家、司机' })
    expect(factOf({ title: '职业', value: '其他' }, { ...person, occupation_tags: ' ,' }).value).toBe('其他')
  })
})

// `person` has no `is_following`, which counts as not followed: 1 and 3 raise 4 fans to 5, 2
// leaves them at 4.
it.each([
  [0, '关注', 4],
  [1, '已关注', 5],
  ['2', '回关', 4],
  [3, '互相关注', 5],
  ['x', '关注', 4],
])('follow status %j of who was not followed: %s', (status, text, fans_count) => {
  const member = withRelation({ ...person, fans_count: 4 }, relationOf(status))
  expect([followButton(member).text, member.fans_count]).toEqual([text, fans_count])
})

describe('a change of the relation', () => {
  beforeEach(() => {
    setActivePinia(createPinia())
    Object.assign(core, initialState())
    // Drops the calls and the answer of the previous case, so that the counts start at 0.
    vi.mocked(get).mockReset()
  })

  // The member starts out blocked, so no confirmation is asked. `reload` returns undefined here;
  // the unblocked state comes from the change that `doshielding` itself makes to the card.
  it('is sent once for several taps, and shows although the card doesn\'t load again', async () => {
    const card = shallowRef(withCardDefaults({ member: person, friend: { id: 1, fuid: 2, status: 0, muted: 0, remark: '' } }))
    const reload = vi.fn()
    vi.mocked(get).mockResolvedValue({ type: 'success', message: '已取消拉黑' })
    const { doshielding } = useRelation(card, reload)
    void doshielding()
    void doshielding()
    await flushPromises()
    expect([vi.mocked(get).mock.calls.length, reload.mock.calls.length]).toEqual([1, 1])
    expect(isBlocked(card.value)).toBe(false)
  })

  // The first card learns of the requirement from the reply, at the cost of one `get`. The second
  // has `validation_apply` 1 and opens the page without asking.
  it('opens the page to apply if the server requires it', async () => {
    const navito = vi.spyOn(core, 'navito').mockReturnValue(undefined)
    vi.mocked(get).mockResolvedValue({ title: '申请添加好友' })
    await useRelation(shallowRef(withCardDefaults({ member: person })), vi.fn()).domakefriend()
    await useRelation(shallowRef(withCardDefaults({ member: person, validation_apply: 1 })), vi.fn()).domakefriend()
    expect([get, navito].map(call => vi.mocked(call).mock.calls.length)).toEqual([1, 2])
    expect(navito).toHaveBeenLastCalledWith('friend/apply', { uid: 2 })
  })
})

// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { GroupDirectory, GroupSettingsReply } from '../../src/core/groups/groups.dto'
import type { GroupInviteReply } from '../../src/page-group/invite/groupInvite.dto'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { findGroup, findGroupMember, groupMembers, groups } from '../data/groups'
import { changeSettings, memberSettings } from '../data/members'
import { type Phone, phone, start } from '../testing'

/**
 * These three are reassigned before each test, and the helpers below read them only when called,
 * so a helper used outside a test would find them undefined.
 */
let app: OrvaneServer
/** founder of group 101; members 2 and 3 are in it, member 4 is a friend outside it */
let lin: Phone
let chen: Phone

beforeEach(() => {
  [app, lin, chen] = start(1, 2)
})
// The bulk join tests replace the timers. Without this reset, a test that follows them would run
// on a clock that stands still until advanced.
afterEach(() => vi.useRealTimers())

/**
 * Reads the settings through the same endpoint that `save` posts to, so a loaded group can be
 * spread into the next form.
 */
const load = async () => (await lin.get<GroupSettingsReply>('group/save', { mode: 'detail', gid: 101 })).group
const save = (data: object, by = lin, joinfee = 1) => by.post('group/save', { mode: 'detail', gid: 101, joinfee, token: 1, data })
const chat = { cid: 101, dialogtype: 'group' }

describe('the settings of a group', () => {
  // The first form sends every loaded field, the second only a few, so the final `toEqual` catches
  // anything that a partial save resets. Tags are trimmed and lose blanks and duplicates: '户外,,户外,
  // 慢走' comes back as '户外,慢走'. `float_icon` is merged field by field, so its other fields survive
  // too.
  it('are saved, and those that a form leaves out are kept', async () => {
    const changed = { welcome: '欢迎', welcome_interval: 10, fee: 9.9, commission_rate: 12.5, gift_credit1: 3, tags: '户外,,户外, 慢走', province: '浙江省', city: '杭州市', dist: '西湖区', localjoin_mode: 2, mute_schedule_enabled: 1, mute_schedule_start: 1380, mute_schedule_end: 420, ishide: 0, industry: 403 }
    expect(await save({ ...await load(), ...changed })).toMatchObject({ type: 'success' })
    const saved = await load()
    expect(saved).toMatchObject({ ...changed, tags: '户外,慢走' })
    await save({ name: saved.name, fee: saved.fee, isExpose: 1, float_icon: { enabled: 1, type: 'link', link: 'https://example.com/a' } })
    expect(await load()).toEqual({ ...saved, float_icon: { ...saved.float_icon, enabled: 1, link: 'https://example.com/a' } })
  })

  // Each field goes through the same three attempts: a plain member is refused, 5001 characters
  // are refused, and the founder's short text is stored. Only a new notice may reach the other
  // member as an event.
  it.each(['name', 'description', 'notice'] as const)('include the %s, which the founder can also change separately', async (setid) => {
    const set = (by: typeof lin, setvalue: string) => by.post('group/detail', { gid: 101, saveset: 'true', setid, setvalue })
    expect(await set(chen, '新的')).toMatchObject({ type: 'error' })
    expect(await set(lin, '长'.repeat(5001))).toMatchObject({ type: 'error' })
    expect(await set(lin, '新的')).toMatchObject({ type: 'success' })
    expect((await load())[setid]).toBe('新的')
    expect(chen.events.some(({ type }) => type === 'changeNotice')).toBe(setid === 'notice')
  })

  // A browser drops line breaks inside a URL, so 'java\nscript:' would still run as a script. The
  // foreign icon has to be refused even while the icon is switched off, since it could be enabled
  // later.
  it.each([
    ['a link that runs a script', { float_icon: { enabled: 1, link: 'javascript:alert(1)' } }],
    ['one hidden by a line break', { float_icon: { enabled: 1, link: 'java\nscript:alert(1)' } }],
    ['a picture from elsewhere', { pic: 'https://example.com/x.png' }],
    ['an icon from elsewhere', { float_icon: { enabled: 0, icon: 'https://example.com/x.png' } }],
    ['no picture', { pic: '' }],
    ['no name', { name: '' }],
    ['a share above the whole', { commission_rate: 101 }],
    ['a negative joining fee', { fee: -1 }],
    ['a city of another province', { province: '浙江省', city: '成都市' }],
  ])('reject %s', async (_, data) => {
    // Comparing the whole row before and after shows that a refused form leaves nothing half
    // saved.
    const before = findGroup(app.data, 101)
    expect(await save(data)).toMatchObject({ type: 'error' })
    expect(findGroup(app.data, 101)).toEqual(before)
  })

  // The flag tells whether the notice comes back unchanged. The odd cases are ones that a simple
  // filter misses: HTML parsers treat `<image` as `<img`, cutting out the inner tag of `<im<img
  // …>g` would form a new one, and in the last case the harmless src is merely part of the alt
  // text.
  it.each([
    ['<b>通知</b><img src="/attachment/a.png" width="80">', true],
    ['<img class="layim-chat-face" src="http://localhost/addons/velmora/static/faces/1.png">', true],
    ['1 < 2，见 <a href="https://example.com">这里</a>', true],
    ['<img src="https://example.com/a.png">', false],
    ['<img src=//example.com/a.png>', false],
    ['<image/src=//example.com/a.png', false],
    ['<im<img src="//x">g src=//example.com/a.png>', false],
    ['<img alt=\' src="/a.png"\' src="https://example.com/a.png">', false],
  ])('disable pictures of other hosts in a notice: %s', async (notice, isKept) => {
    await save({ notice })
    const { notice: kept = '' } = await load()
    expect(kept === notice).toBe(isKept)
    // Foreign pictures are disabled by inserting word joiners (U+2060), not by deleting text, so
    // removing those characters must give back exactly what the founder wrote.
    expect(kept.replaceAll('\u2060', '')).toBe(notice)
    expect(/<ima?ge?\b[^>]*example/i.test(kept)).toBe(false)
  })

  // Chen belongs to the group but doesn't manage it, so both writing and reading the settings are
  // refused.
  it('are accessible to managers only', async () => {
    expect(await save({ name: '我的群' }, chen)).toMatchObject({ type: 'error' })
    expect(await chen.get('group/save', { mode: 'detail', gid: 101 })).toMatchObject({ type: 'error' })
  })

  // Hu is put into the group directly, without the joining flow. The two refusals cover a friend
  // request and a message to another member; the two successes mark the limits of the rule, as the
  // founder stays reachable and Amy can still write to Chen.
  it('prevent private chats between strangers where the group protects its members', async () => {
    const [hu, amy] = [phone(app, 6), phone(app, 3)]
    app.data.add(groupMembers, { gid: 101, uid: 6 })
    await save({ protective: 1 })
    const protectedBy = { type: 'error', message: '该群禁止成员私聊及互加好友' }
    expect(await hu.post('member/makefriend', { uid: 2, applyfriend: 'true' })).toMatchObject(protectedBy)
    expect(await hu.post('dialog/postchat', { cid: 2, dialogtype: 'normal', highmode: 1, message: '<p>在吗</p>' })).toMatchObject(protectedBy)
    expect(await hu.post('dialog/postchat', { cid: 1, dialogtype: 'normal', highmode: 1, message: '<p>在吗</p>' })).toMatchObject({ status: 1 })
    expect(await amy.post('dialog/postchat', { cid: 2, dialogtype: 'normal', highmode: 1, message: '<p>在吗</p>' })).toMatchObject({ status: 1 })
  })

  // Equal start and end times count as the whole day, not as an empty span.
  it.each([
    ['everybody', { allowpost: 0 }, '全体禁言中'],
    ['the whole day', { mute_schedule_enabled: 1, mute_schedule_start: 0, mute_schedule_end: 0 }, '00:00-00:00 全体禁言中'],
    ['members who have reached their daily limit', { normal_user_post_limit: 1 }, '今日发言次数已达上限（1次）'],
  ])('mute %s except managers', async (_, data, reason) => {
    const post = (by: Phone) => by.post('dialog/postchat', { ...chat, highmode: 1, message: '<p>早</p>' })
    // This post uses up Chen's daily limit of 1, so the one after saving is refused. It has to
    // come before `save`, because the other two settings would block it.
    await post(chen)
    await save(data)
    expect(await post(chen)).toMatchObject({ type: 'error', message: reason })
    expect(await post(lin)).toMatchObject({ status: 1 })
  })
})

describe('inviting friends', () => {
  const recommend = (uids: number[], more = {}) => lin.post<{ type: string, batch_key: string, meta: object }>('friend/recommend', { gid: 101, dorecommend: 'true', uids: uids.join(), ...more })

  // Member 2 is already in the group and so appears in neither list. Member 4 gets only a link at
  // first, and is added at once when both the group and the member allow it. The ranking's 3 also
  // counts members who were there before.
  it('sends each a link, and adds friends at once who allow it', async () => {
    const fish = phone(app, 4)
    changeSettings(app.data, 4, { auto_join_group: 0 })
    expect(await recommend([4, 2])).toMatchObject({ type: 'success', meta: { success_uids: [], invited_uids: [4] } })
    expect(fish.events).toMatchObject([{ type: 'dialog', dialogid: 1, raw: { special: { value: { page: expect.stringContaining('gid=101&fromuid=1') } } } }])
    await save({ auto_invite_join: 1 })
    changeSettings(app.data, 4, { auto_join_group: 1 })
    expect(await recommend([4])).toMatchObject({ meta: { success_uids: [4] } })
    const { data } = await lin.get<GroupInviteReply>('group/invite', { gid: 101, type: 'ranking' })
    expect(data?.list).toMatchObject([{ uid: 1, count: 3 }])
  })

  // All 50 friends have automatic joining off, so each costs 2 tickets: 100 of the 120 are spent
  // and 20 remain.
  it('adds them for flow tickets, in batches', async () => {
    vi.useFakeTimers()
    const sociable = phone(app, 41)
    const gid = app.data.find(groups, { uid: 41 })!.id
    const uids = Array.from({ length: 50 }, (_, index) => 2001 + index).join()
    app.data.db.insert(memberSettings).values(Array.from({ length: 150 }, (_, index) => ({ uid: 2001 + index, auto_join_group: 0 }))).run()
    const preview = { gid, uids }
    expect(await sociable.get('friend/recommend_preview', preview)).toMatchObject({ blockers: [], total_cost: 100, balance: 120 })
    const { batch_key } = await sociable.post<{ batch_key: string }>('friend/recommend', { ...preview, dorecommend: 'true', force_auto_join: 1, async: 1 })
    // Progress is given only to the member who started the job; for anybody else the key seems to
    // have expired.
    expect(await lin.get('friend/recommend_pull_progress', { batch_key })).toEqual({ state: 'timeout' })
    // Five batches of 10 run 1200 ms apart, the first after a pause too, so they end at 6000 ms.
    // At 5000 ms four are done, and the next 2000 ms cover the last.
    await vi.advanceTimersByTimeAsync(5000)
    expect(await sociable.get('friend/recommend_pull_progress', { batch_key })).toEqual({ state: 'running' })
    await vi.advanceTimersByTimeAsync(2000)
    expect(await sociable.get('friend/recommend_pull_progress', { batch_key })).toMatchObject({ state: 'done', summary: { s: 50, p: 50, c: 100, b: 20 } })
    expect([balanceOf(app.data, 41, 'credit1'), findGroupMember(app.data, gid, 2050)?.inviter]).toEqual([2000, 41])
    // Member 2001 is in the group by now and costs nothing, so the other 11 need 22 tickets.
    expect(await sociable.get('friend/recommend_preview', { gid, uids: '2001,2101,2102,2103,2104,2105,2106,2107,2108,2109,2110,2111' })).toMatchObject({ blockers: ['balance_insufficient'], required: 22, balance: 20 })
  })

  // Fillers leave 3 of the 500 places. Friend 2005, who has no setting against joining, is free
  // and goes first, then two paying friends follow: 3 added, 2 failed, 4 tickets charged.
  it('fills the last places, and charges no tickets for friends who didn\'t get one', async () => {
    vi.useFakeTimers()
    const sociable = phone(app, 41)
    const gid = app.data.find(groups, { uid: 41 })!.id
    const places = 500 - app.data.count(groupMembers, { gid })
    app.data.db.insert(groupMembers).values(Array.from({ length: places - 3 }, (_, index) => ({ gid, uid: 5000 + index }))).run()
    app.data.db.insert(memberSettings).values([2001, 2002, 2003, 2004].map(uid => ({ uid, auto_join_group: 0 }))).run()
    const { batch_key } = await sociable.post<{ batch_key: string }>('friend/recommend', { gid, uids: '2001,2002,2003,2004,2005', dorecommend: 'true', force_auto_join: 1 })
    await vi.advanceTimersByTimeAsync(2000)
    expect(await sociable.get('friend/recommend_pull_progress', { batch_key })).toMatchObject({ state: 'done', summary: { s: 3, fr: 1, p: 2, fa: 2, c: 4 } })
  })
})

describe('the public directory', () => {
  const find = async (filter: object) => (await lin.get<GroupDirectory>('group', { page: 1, ...filter })).groups.map(({ id }) => id)

  // The lengths alone could hide a group shown on two pages; the set of 43 ids rules that out.
  it('lists every group once over all pages', async () => {
    const pages = [await find({}), await find({ page: 2 }), await find({ page: 3 })]
    expect(pages.map(page => page.length)).toEqual([20, 20, 3])
    expect(new Set(pages.flat()).size).toBe(43)
  })

  it('filters by region, category and size, and sorts by distance', async () => {
    const regionSelect = JSON.stringify({ pName: '浙江省', cName: '宁波市', dName: '全区' })
    expect(await find({ regionSelect, category: 1 })).toHaveLength(2)
    expect(await find({ people: '20-100' })).toEqual([])
    // No group has 20 to 100 people until this call, which brings in the large group of member 41.
    phone(app, 41)
    expect(await find({ people: '20-100' })).toHaveLength(1)
    const [nearest] = await find({ sort: 'distance', lat: 22.5, lng: 113.9 })
    expect(findGroup(app.data, nearest!)?.city).toBe('深圳市')
  })

  // Exposure can't be switched on before it is bought. Balances are in hundredths of a ticket, so
  // the two purchases leave 48,000. Switching exposure off hides the group even though it is paid
  // for and pinned.
  it('shows a group after its exposure is paid for, pinned ones first', async () => {
    await save({ ishide: 0 })
    expect(await lin.post('group/setexpose', { gid: 101, status: 1 })).toMatchObject({ type: 'error' })
    await lin.post('group/expose', { gid: 101, units: 2, paysubmit: true })
    await lin.post('group/top', { gid: 101, units: 1, paysubmit: true })
    expect((await find({}))[0]).toBe(101)
    expect(balanceOf(app.data, 1, 'credit1')).toBe(52_000 - 1000 - 3000)
    await lin.post('group/setexpose', { gid: 101, status: 0 })
    expect(await find({})).not.toContain(101)
  })
})

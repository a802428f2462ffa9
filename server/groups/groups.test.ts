// @vitest-environment node
import { beforeEach, describe, expect, it } from 'vitest'
import type { GroupMemberList } from '../../src/core/groups/groups.dto'
import type { GroupDetailReply } from '../../src/page-group/detail/groupDetail.dto'
import type { MyGroupsReply } from '../../src/page-group/mine/ownGroups.dto'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { changeGroup, findGroup, findGroupMember, groupMembers, groups } from '../data/groups'
import { changeMember, changeSettings, findMember } from '../data/members'
import { findOrder, payFromAccount } from '../money/orders'
import { type Phone, phone, start } from '../testing'

/**
 * Assigned anew before each test, together with the phones, so changes to the data stay within one
 * test.
 */
let app: OrvaneServer
/** founder of group 101 (hikers) and manager of group 102 (neighbours) */
let lin: Phone
let chen: Phone
let amy: Phone

// Lin, Chen and Amy are members 1, 2 and 3; the tests below use these numbers as uids.
beforeEach(() => {
  [app, lin, chen, amy] = start(1, 2, 3)
})

const eventsOf = ({ events }: Phone) => events.map(event => event.type)
const groupsOf = async (member: Phone) => (await member.get<MyGroupsReply>('group/mine')).groups.map(({ id }) => id)
/**
 * The extra fields choose the action: deciding on an application, muting, removing or appointing.
 */
const change = (by: Phone, gid: number, uid: number, fields: object) => by.post('group/members', { gid, uid, ...fields })

it('invites friends to a new group who don\'t allow to be added', async () => {
  changeSettings(app.data, 2, { auto_join_group: 0 })
  await lin.post('group/createByUids', { createsubmit: 'true', uids: [2, 3], position: '' })
  // The reply isn't used here; the new group is the last row that Lin founded.
  const { id } = app.data.rows(groups, { uid: 1 }).at(-1)!
  expect([2, 3].map(uid => findGroupMember(app.data, id, uid) !== undefined)).toEqual([false, true])
  // Chen gets a private message with a card whose page leads to the group, instead of a
  // membership.
  expect(chen.events).toMatchObject([{ dialogtype: 'normal', raw: { special: { value: { page: expect.stringContaining(`gid=${id}&`) } } } }])
})

it('creates a group of friends and notifies each of them', async () => {
  // Member 3 is given twice and member 6 is no friend of Lin, so the name must list three people
  // and 6 must stay outside.
  const reply = await lin.post<{ redirect: string }>('group/createByUids', { createsubmit: 'true', uids: [2, 3, 3, 6], position: '' })
  const gid = Number(/cid=(\d+)/.exec(reply.redirect)?.[1])
  expect(app.data.find(groups, { id: gid })).toMatchObject({ uid: 1, name: '林晓雨、陈默、Amy 周' })
  expect([await groupsOf(chen), await groupsOf(amy)].every(ids => ids.includes(gid))).toBe(true)
  expect(chen.events).toMatchObject([{ type: 'dialog', dialogtype: 'group', dialogid: gid, joinGroup: true }])
  expect(findGroupMember(app.data, gid, 6)).toBeUndefined()
})

describe('joining', () => {
  it.each([
    ['a free group', 103, {}, { type: 'success' }],
    ['as a member', 101, {}, { type: 'info' }],
    ['without the required application', 104, {}, { type: 'error' }],
  ])('%s', async (_, gid, place, outcome) => {
    expect(await lin.post('group/join', { gid, invite_uid: 2, invite_source: 'scan', ...place })).toMatchObject(outcome)
    // Someone who is already a member gets "info" and stays in the group, so only an error means
    // that Lin isn't in it.
    expect((await groupsOf(lin)).includes(gid)).toBe(outcome.type !== 'error')
  })

  // The rows below pair a place that is accepted with one just outside the required area. In the
  // last row the member sends no position at all, which is refused too.
  const westLake = { poslat: 30.25, poslng: 120.14 }
  const ningbo = { poslat: 29.87, poslng: 121.54 }
  const shanghai = { poslat: 31.2, poslng: 121.4 }
  it.each([
    ['city', 1, { poslat: 30.15, poslng: 120.22 }, ningbo],
    ['district', 2, westLake, { poslat: 30.15, poslng: 120.22 }],
    ['province', 3, ningbo, shanghai],
    ['city', 1, westLake, {}],
  ])('only from the same %s where the founder requires it, wherever the group is located', async (_, localjoin_mode, near, far) => {
    // The group is placed exactly where the refused Shanghai position lies, which shows that its
    // own position doesn't decide.
    changeGroup(app.data, findGroup(app.data, 107)!, { localjoin_mode, position: '31.2,121.4' })
    // The refused place is tried first, since after a successful join Lin would already be a
    // member.
    expect(await lin.post('group/join', { gid: 107, ...far })).toMatchObject({ type: 'error' })
    expect(await lin.post('group/join', { gid: 107, ...near })).toMatchObject({ type: 'success' })
  })

  // Amounts are in cents. The shares 891 and 99 add up to 990, which the founder gets alone when
  // the inviter isn't in the group. An inviter's share of money goes to credit3, not to credit2.
  it.each([
    ['money, shared by the founder and the inviter', 7, 'credit2', { founder: ['credit2', 891], inviter: ['credit3', 99] }],
    ['points, which stay points', 7, 'network_points', { founder: ['network_points', 891], inviter: ['network_points', 99] }],
    ['money, without a share for inviters outside the group', 4, 'credit2', { founder: ['credit2', 990], inviter: ['credit3', 0] }],
  ] as const)('for %s, with the founder\'s gift to the new member', async (_, invite_uid, account, { founder, inviter }) => {
    // For a group with a fee, the reply carries the id of an order, and membership begins only
    // when that is paid.
    const { message } = await lin.post<{ message: { tid: string } }>('group/join', { gid: 105, invite_uid })
    expect(await groupsOf(lin)).not.toContain(105)
    // The founder's and the inviter's accounts, then Lin's credit1, where the gift arrives.
    const purses = () => [balanceOf(app.data, 6, founder[0]), balanceOf(app.data, invite_uid, inviter[0]), balanceOf(app.data, 1, 'credit1')]
    const before = purses()
    payFromAccount(app.data, findOrder(app.data, message.tid)!, 1, account)
    // Comparing differences makes the test independent of the balances that the members start
    // with.
    expect(purses().map((cents, index) => cents - before[index]!)).toEqual([founder[1], inviter[1], 1000])
    // An inviter outside the group is recorded as 0, although the request named member 4.
    expect(findGroupMember(app.data, 105, 1)).toMatchObject({ inviter: inviter[1] ? 7 : 0 })
  })

  it('by application: all managers are notified, one decides, the inviter is credited', async () => {
    const apply = () => lin.post('group/join', { gid: 104, invite_uid: 4, applyjoin: 'true', data: { content: '喝手冲三年了' } })
    await apply()
    // Applying again must not notify the managers a second time.
    await apply()
    expect([eventsOf(chen), eventsOf(amy)]).toEqual([['groupapplys'], ['groupapplys']])
    expect(await amy.get<GroupMemberList>('group/members', { gid: 104 })).toMatchObject({ newapplys: [{ uid: 1, content: '喝手冲三年了' }] })
    // The inviter doesn't manage the group and therefore sees no applications.
    expect((await phone(app, 4).get<GroupMemberList>('group/members', { gid: 104 })).newapplys).toEqual([])

    const agree = { auditsubmit: 'true', status: 1 }
    // The order matters: the applicant can't decide, then Amy does, and Chen comes too late for an
    // application that is already settled.
    expect(await change(lin, 104, 1, agree)).toMatchObject({ type: 'error' })
    expect(await change(amy, 104, 1, agree)).toMatchObject({ type: 'success' })
    expect(await change(chen, 104, 1, agree)).toMatchObject({ type: 'error', message: '该申请已被处理' })
    expect(lin.events).toMatchObject([{ type: 'dialog', dialogid: 104, joinGroup: true }])
    expect(findGroupMember(app.data, 104, 1)).toMatchObject({ inviter: 4 })
  })
})

it('shows the notice and the members of a hidden group to its members only', async () => {
  // Reduces the reply to whether there is a name, the notice itself, and whether any members are
  // listed.
  const see = async () => {
    const { group: { name, notice }, members } = await lin.get<GroupDetailReply>('group/detail', { gid: 103 })
    return [name !== '', notice, members.length > 0]
  }
  app.data.change(groups, { id: 103 }, { ishide: true, notice: '周五聚会' })
  expect(await see()).toEqual([true, '', false])
  app.data.change(groups, { id: 103 }, { ishide: false })
  expect(await see()).toEqual([true, '周五聚会', true])
  app.data.change(groups, { id: 103 }, { ishide: true })
  // Joining works while the group is hidden, and from then on Lin sees everything.
  await lin.post('group/join', { gid: 103 })
  expect(await see()).toEqual([true, '周五聚会', true])
})

describe('the membership level limits', () => {
  // Writes memberships straight to the table, past the routes and their limits; the uids and gids
  // needn't belong to anyone.
  const crowd = (length: number, row: (index: number) => { gid: number, uid: number }) =>
    app.data.db.insert(groupMembers).values(Array.from({ length }, (_, index) => row(index))).run()
  const levelFor = async (viewer: Phone) => (await viewer.get<GroupDetailReply>('group/detail', { gid: 106 })).group

  it('the size of a group, until its founder upgrades', async () => {
    // With the three members already there, this makes exactly 200, the limit at the founder's
    // present level.
    crowd(197, index => ({ gid: 106, uid: 3000 + index }))
    expect(await levelFor(amy)).toMatchObject({ members: 200, members_max: 200, upgradevip: true })
    expect(await levelFor(chen)).toMatchObject({ upgradevip: false })
    expect(await lin.post('group/join', { gid: 106 })).toMatchObject({ type: 'error', message: '该群人数已满' })
    // Only the founder's level changes, not the group: the limit is worked out on each request,
    // and 0 stands for none.
    changeMember(app.data, findMember(app.data, 3)!, { groupid: 3 })
    expect(await levelFor(amy)).toMatchObject({ members_max: 0, upgradevip: false })
    expect(await lin.post('group/join', { gid: 106 })).toMatchObject({ type: 'success' })
  })

  it('how many groups a member joins, and offers an upgrade', async () => {
    // Together with group 102 this makes 50. Group 101 doesn't count, since Lin founded it.
    crowd(49, index => ({ gid: 3000 + index, uid: 1 }))
    const join = (more = {}) => lin.post('group/join', { gid: 103, ...more })
    expect(await join()).toMatchObject({ type: 'overlimit', message: expect.stringContaining('50个群组') })
    // Confirming leads to the upgrade page but doesn't add the member.
    expect(await join({ overjoinconfirm: 1 })).toMatchObject({ type: 'redirect', redirect: 'member/vip' })
    expect(await groupsOf(lin)).not.toContain(103)
    changeMember(app.data, findMember(app.data, 1)!, { groupid: 2 })
    expect(await join()).toMatchObject({ type: 'success' })
  })

  it('how many groups a member creates', async () => {
    const found = () => lin.post('group/createByUids', { createsubmit: 'true', uids: [2, 3], position: '' })
    // Lin already has group 101, so these two reach the limit of three. The awaits run one after
    // the other, so the second creation sees the first.
    expect([await found(), await found()]).toMatchObject([{ type: 'success' }, { type: 'success' }])
    expect(await found()).toMatchObject({ type: 'error', message: expect.stringContaining('3个群组') })
    // A gid of 0 asks for the form of a new group, which the limit closes; editing an existing
    // group stays possible.
    expect(await lin.get('group/save', { mode: 'detail', gid: 0 })).toMatchObject({ redirect: 'member/vip' })
    expect(await lin.get('group/save', { mode: 'detail', gid: 101 })).toMatchObject({ group: { id: 101 } })
  })
})

describe('managing', () => {
  const mute = { op: 'setforbidden', forbidden: 1 }
  const remove = { auditsubmit: 'true', remove: 1 }

  it('refuses actions that the role doesn\'t allow', async () => {
    // Makes Chen a manager as well, so that the cases below include one manager acting against
    // another.
    await change(phone(app, 4), 102, 2, { op: 'setmanager', ismanager: 1 })
    for (const [by, uid, fields] of [[lin, 2, mute], [lin, 2, remove], [lin, 4, remove], [amy, 5, mute], [lin, 5, { op: 'setmanager', ismanager: 1 }], [lin, 1, remove]] as const)
      expect(await change(by, 102, uid, fields)).toMatchObject({ type: 'error' })
    // The same request succeeds against an ordinary member, so the refusals above come from the
    // roles and not from the form of the request.
    expect(await change(lin, 102, 5, mute)).toMatchObject({ type: 'success' })
  })

  it('mutes a member until the mute ends or is lifted, even if they rejoin', async () => {
    const dialog = { cid: 101, dialogtype: 'group' }
    await change(lin, 101, 2, mute)
    expect(eventsOf(chen)).toEqual(['redialog'])
    expect(await chen.get('dialog', dialog)).toMatchObject({ canpost: false, cantpostText: expect.stringMatching(/禁言至 .*剩余/) })
    expect(await chen.post('dialog/postchat', { ...dialog, highmode: 1, message: '<p>喂</p>' })).toMatchObject({ type: 'error' })
    // Leaving and joining again must not shed the mute, so it has to outlast the membership.
    await chen.post('group/set', { gid: 101, exitsubmit: 'true' })
    await chen.post('group/join', { gid: 101 })
    expect(await chen.get('dialog', dialog)).toMatchObject({ canpost: false })
    await change(lin, 101, 2, { ...mute, forbidden: 0 })
    expect(await chen.get('dialog', dialog)).toMatchObject({ canpost: true })
  })

  it('removes a member permanently, with their messages', async () => {
    // Both flags are checked below: clearchat by the missing message, reject by the refused
    // attempt to join again.
    await change(lin, 101, 3, { ...remove, clearchat: 1, reject: 1 })
    expect(eventsOf(amy)).toContain('rmdialog')
    expect(await amy.get('dialog', { cid: 101, dialogtype: 'group' })).toMatchObject({ type: 'error' })
    // Looked up on Chen's phone, because Amy can no longer open the conversation.
    expect(JSON.stringify(await chen.get('dialog', { cid: 101, dialogtype: 'group' }))).not.toContain('我带相机')
    expect(await amy.post('group/join', { gid: 101 })).toMatchObject({ type: 'error' })
  })
})

it('dissolves the group when its founder leaves, not when others do', async () => {
  const leave = { gid: 101, exitsubmit: 'true' }
  await chen.post('group/set', leave)
  // When an ordinary member leaves, only that member's conversation is removed and Amy hears
  // nothing.
  expect([eventsOf(chen), eventsOf(amy)]).toEqual([['rmdialog'], []])
  await lin.post('group/set', leave)
  // Amy's list was empty until now, so this also proves that the dissolution sends exactly one
  // event.
  expect(amy.events).toEqual([{ type: 'rmdialog', ctypeid: 'group101' }])
  expect(await groupsOf(amy)).not.toContain(101)
})

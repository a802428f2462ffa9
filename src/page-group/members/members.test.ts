/*
 * Runs the list, the member actions and the applications together on a test page, with the server
 * calls mocked. `reply` answers the loading of the list, and `info` the question about a single
 * member. By changing these or holding back answers, the tests check what the page shows when its
 * list is out of date, or when answers come late, in another order or not at all.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { openTestPage } from '@/platform/testing'
import { ui } from '@/platform/ui'
import { useApplications } from './useApplications'
import { useMemberActions } from './useMemberActions'
import { useMemberList } from './useMemberList'

// Without this, pages of earlier tests would stay mounted during later ones.
enableAutoUnmount(afterEach)

const person = (uid: number, fields = {}) => ({ uid, nickname: `成员${uid}`, avatar: '', status: 1, ismanager: 0, notalking: 0, ...fields })
/**
 * The later `status: 0` replaces the 1 that person() sets.
 */
const apply = (uid: number) => ({ ...person(uid), id: uid, content: '想加入', datetime: '', status: 0, remark: '' })

/**
 * The viewer has uid 1, so they are a manager here but not the founder.
 */
const group = { id: 5, uid: 9, ismanager: true, isfounder: false }
/**
 * The mocks read both variables when they are called, so a test can assign a new answer without
 * mocking again.
 */
let reply = {}
let info = {}

beforeEach(() => {
  core.userinfo = { ...core.userinfo, uid: 1 }
  reply = { title: '群成员', groupname: '合唱团', group, members: [person(9), person(1, { ismanager: 1 }), person(2), person(3)], newapplys: [apply(7), apply(8)], total: 4, display_total: 4, has_more: 0, pagesize: 50 }
  vi.spyOn(core, 'get').mockImplementation(async () => reply)
  vi.spyOn(core, 'ask').mockImplementation(async () => info)
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: '好' })
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
})

async function openMembers() {
  let page!: ReturnType<typeof useMemberList> & ReturnType<typeof useMemberActions> & ReturnType<typeof useApplications>
  // The actions and applications get the same `list` object, so their changes show in its rows.
  await openTestPage({ setup: () => {
    const list = useMemberList()
    page = { ...list, ...useMemberActions(list), ...useApplications(list) }
    return () => undefined
  } }, { gid: '5' }, { path: 'page-group/members' })
  await flushPromises()
  return page
}

const uids = (rows: { uid: number }[]) => rows.map(({ uid }) => uid)

it('shows the cached members at once, then those from the server', async () => {
  // The first visit fills the cache that the second one shows.
  await openMembers()
  let answer = (_: unknown) => {}
  // The request stays open until the test calls `answer`.
  vi.mocked(core.get).mockImplementation(() => new Promise(resolve => answer = resolve))
  const { list, data, memberTitleText } = await openMembers()
  expect([uids(list.rows.value), memberTitleText.value]).toEqual([[9, 1, 2, 3], '群成员（4）'])
  // `display_total` is empty here, so the title falls back to `total`.
  answer({ ...reply, members: [person(9)], newapplys: [apply(6)], total: 1, display_total: '' })
  await flushPromises()
  expect([uids(list.rows.value), uids(data.value.newapplys), memberTitleText.value]).toEqual([[9], [6], '群成员（1）'])
})

it('accepts the tapped applicant, even if the list has changed meanwhile', async () => {
  const { doAudit, data, list } = await openMembers()
  // Not awaited yet: the action sheet is still open while the list changes.
  const audit = doAudit(8)
  // Applicant 8 moves from index 1 to index 2. A remembered index would now accept 7.
  data.value = { ...data.value, newapplys: [apply(6), apply(7), apply(8)] }
  // Entry 0 accepts; the confirmation after it is mocked to agree.
  ui.sheet!.settle(0)
  await audit
  expect(vi.mocked(core.post).mock.calls).toMatchObject([['group/members', { uid: 8, status: 1 }, {}]])
  expect([uids(data.value.newapplys), uids(list.rows.value).at(-1)]).toEqual([[6, 7], 8])
})

// `stays` tells whether the member is still listed afterwards: a new manager is, one who has left
// isn't.
it.each([
  ['who became a manager', { member: person(2, { ismanager: 1 }) }, '您无权操作该成员', true],
  ['who has left', { not_member: 1 }, '该成员已不在群内', false],
])('refuses to act on a member %s since the list was loaded', async (_, answer, text, stays) => {
  info = answer
  const { onListAction, showmodal, list } = await openMembers()
  // The tapped row still shows an ordinary member, so the refusal can only come from `info`.
  await onListAction({ user: person(2), op: 'remove' })
  expect(vi.mocked(core.toast).mock.calls.at(-1)?.[0]).toBe(text)
  expect([showmodal.value, uids(list.rows.value).includes(2)]).toEqual(['', stays])
  expect(core.post).not.toHaveBeenCalled()
})

it('keeps the dialog for the member who was tapped last, whatever is answered later', async () => {
  const { onListAction, showmodal, edititem } = await openMembers()
  // Keeps the resolver of each question by uid, so that the test chooses the order of the answers.
  const answers = new Map<number, () => void>()
  vi.mocked(core.ask).mockImplementation((_, data) => new Promise((resolve) => {
    const uid = Number(data!.uid)
    answers.set(uid, () => resolve({ isfounder: 1, member: person(uid) }))
  }))
  const tap = (uid: number, op: 'remove' | 'set_admin') => onListAction({ user: person(uid), op })
  const taps = [tap(4, 'set_admin'), tap(2, 'remove'), tap(3, 'remove')]
  // Member 3 was tapped last but is answered first. The later answer for 2 must not take over the
  // dialog.
  for (const uid of [3, 2, 4])
    answers.get(uid)!()
  await Promise.all(taps)
  expect([showmodal.value, edititem.user.uid]).toEqual(['kickout', 3])
  // Making 4 a manager still goes through, although other members were tapped after it.
  expect(vi.mocked(core.post).mock.calls).toMatchObject([['group/members', { op: 'setmanager', uid: 4 }]])
})

// Each row has the member's state after the lost answer, the uids still listed and the dialog
// still open.
it.each<[string, { not_member?: number, member?: ReturnType<typeof person> }, number[], string]>([
  ['has left', { not_member: 1 }, [9, 1, 3], ''],
  ['is muted', { member: person(2, { notalking: 1 }) }, [9, 1, 2, 3], ''],
  ['is as before', { member: person(2) }, [9, 1, 2, 3], 'kickout'],
])('shows what holds after an action without an answer: the member %s', async (_, now, left, dialog) => {
  info = { isfounder: 1, member: person(2) }
  const { onListAction, doRemove, showmodal, list } = await openMembers()
  await onListAction({ user: person(2), op: 'remove' })
  // The first `info` let the dialog open; this one answers the question asked after the failed
  // post.
  info = now
  vi.mocked(core.post).mockRejectedValue(new CallFailed('network'))
  // The error still reaches the caller, even though the page has been corrected.
  await expect(doRemove()).rejects.toThrow()
  await flushPromises()
  expect([uids(list.rows.value), showmodal.value]).toEqual([left, dialog])
  // For a member who has left, both sides are undefined.
  expect(list.rows.value.find(({ uid }) => uid === 2)?.notalking).toBe(now.member?.notalking)
})

it('keeps the members on the screen while neither the answer to a decision nor the list arrives', async () => {
  const { doAudit, data, list } = await openMembers()
  vi.mocked(core.post).mockRejectedValue(new CallFailed('network'))
  // The reload fails as well, so nothing is known about the decision and both lists must stay as
  // they were.
  vi.mocked(core.get).mockRejectedValue(new CallFailed('network'))
  const audit = doAudit(8)
  ui.sheet!.settle(0)
  await expect(audit).rejects.toThrow()
  await flushPromises()
  expect([uids(data.value.newapplys), uids(list.rows.value)]).toEqual([[7, 8], [9, 1, 2, 3]])
})

/*
 * Runs doJoinGroup against stubbed server calls and dialogs, to check the requests it sends and
 * the page it leads to.
 */
import { expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { core } from '@/core'
import type { GroupDetail } from './useGroupDetail'
import { useJoining } from './useJoining'

/**
 * Supplies only the parts of the group's state that joining uses. The defaults describe a free
 * group that needs no application, and each test overrides what it is about.
 */
const join = (group: object) => useJoining({
  gid: shallowRef(5),
  invitation: { invite_uid: 7, invite_source: 'scan' },
  data: shallowRef({ group: { fee: 0, joinaudit: 0, localjoin_mode: 0, ...group } }),
  initData: vi.fn(),
} as unknown as GroupDetail)

it('confirms joining a full group, then repeats the request with the same position', async () => {
  vi.spyOn(core, 'getpos').mockResolvedValue({ lat: 30, lng: 120, expireAt: 0 })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  // The first answer asks for a confirmation, and the second accepts the repeated request.
  const post = vi.spyOn(core, 'post').mockResolvedValueOnce({ type: 'overlimit', message: '继续？' }).mockResolvedValueOnce({ type: 'success', message: '加入成功' })
  const { doJoinGroup, submiting } = join({ localjoin_mode: 1 })
  // Two taps at once: the second must be ignored while the first is running, or the list of posts
  // below would be longer.
  await Promise.all([doJoinGroup(), doJoinGroup()])
  const first = { gid: 5, invite_uid: 7, invite_source: 'scan', poslat: 30, poslng: 120 }
  // The repeat must carry the position and the inviter again, with only the confirmation added.
  expect(post.mock.calls.map(([, data]) => data)).toEqual([first, { ...first, overjoinconfirm: 1 }])
  expect(submiting.value).toBe(false)
})

it.each([
  ['an application for a free group', { joinaudit: 1 }, 'group/join'],
  ['the cashier for a paid group, even if it requires applications', { joinaudit: 1, fee: 9.9 }, 'credit/pay?tid=8&fp=detail'],
])('opens the next step: %s', async (_, group, route) => {
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', message: { tid: 8, message: '请支付' } })
  const toast = vi.spyOn(core, 'toast').mockReturnValue(undefined)
  const navito = vi.spyOn(core, 'navito').mockReturnValue(undefined)
  await join(group).doJoinGroup()
  // The next page may be opened directly or as the redirect of a toast, so the route is looked for
  // in both calls.
  expect([navito.mock.calls[0]?.[0], toast.mock.calls[0]?.[1]]).toContain(route)
})

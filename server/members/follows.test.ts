// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { FollowPage } from '../../src/page-member/follow/follow.dto'
import type { GlobalFansDelta, GlobalFansSnapshot } from '../../src/page-member/follow/globalFans/globalFans.dto'
import type { CountedLabel } from '../../src/page-member/follow-labels/followLabels.dto'
import type { OrvaneServer } from '../app'
import { members } from '../data/members'
import { follows } from '../data/relations'
import { type Phone, phone, start } from '../testing'

let app: OrvaneServer
let lin: Phone

beforeEach(() => {
  [app, lin] = start(1)
})

/**
 * Keeps the order of the list, so the comparisons below check sorting too.
 */
const uidsOf = ({ list }: FollowPage) => list.map(({ uid }) => uid)

it('lists and searches fans and followed members', async () => {
  // Member 6 shows that following each other doesn't make two members friends.
  expect(await lin.get<FollowPage>('follow.following')).toMatchObject({ list: [{ uid: 6, is_friend: false, is_mutual: true, fans_count: 1 }, { uid: 3, is_friend: true }] })
  expect(uidsOf(await lin.get('follow.fans', { page: 2, pagesize: 2 }))).toEqual([4, 2])
  await lin.post('follow.setRemark', { fuid: 6, remark: '修车铺' })
  // The remark, a name and the full mobile number all find member 6. The last keyword is the
  // beginning of a number and must find nobody.
  const found = await Promise.all(['修车', 'laohu', '13800000006', '1380000'].map(keyword => lin.get<FollowPage>('follow.fans', { keyword })))
  expect(found.map(uidsOf)).toEqual([[6], [6], [6], []])
})

it('keeps one remark for a friend who is also followed', async () => {
  await lin.post('follow.setRemark', { fuid: 3, remark: '周周' })
  // Read through the profile, which takes the remark from the friendship: setting it on the follow
  // must have changed both.
  expect(await lin.get('member', { uid: 3 })).toMatchObject({ friend: { remark: '周周' } })
  // Member 2 is a fan but isn't followed, so there is no follow that could hold the remark.
  expect(await lin.post('follow.setRemark', { fuid: 2, remark: '默' })).toMatchObject({ type: 'error', message: '关注后才能修改备注和标签' })
})

it('gives followed members one label at most, and others none', async () => {
  const labels = async () => (await lin.get<{ labels: CountedLabel[] }>('followlabel.main')).labels.map(({ id, member_count }) => [id, member_count])
  // Member 2 isn't followed and is skipped, so only 3 and 6 get the label.
  await lin.post('followlabel.assign', { label_id: 1, target_uids: '2,3,6' })
  // Moves member 6 from label 1 to label 2, which leaves one member under each.
  await lin.post('followlabel.assign', { label_id: 2, target_uid: 6 })
  expect(await labels()).toEqual([[1, 1], [2, 1]])
  expect(uidsOf(await lin.get('followlabel.following', { label_id: 2 }))).toEqual([6])

  // Member 6 has another label and keeps it.
  expect(await lin.post('followlabel.unassign', { label_id: 1, target_uids: '3,6' })).toMatchObject({ message: '已移除 1 人' })
  // Only member 3 has lost their label; member 6 is still under label 2 and doesn't appear.
  expect(await lin.get('followlabel.unmarkedUids')).toMatchObject({ uids: [3], capped: false, items: [{ uid: 3 }] })

  await lin.post('followlabel.save', { action: 'delete', label_id: 2 })
  // Label 2 is gone, yet member 6 is still in the list of followed members.
  expect([await labels(), uidsOf(await lin.get('followlabel.following'))]).toEqual([[[1, 0]], [6, 3]])
})

it('refuses to use or change labels of others', async () => {
  const amy = phone(app, 3)
  // Label 1 belongs to the first member. Every route must answer the other one as if the label
  // didn't exist, which doesn't reveal that it does.
  const attempts = [['assign', { target_uid: 1 }], ['unassign', { target_uid: 1 }], ['save', { action: 'rename', name: '我的' }], ['save', { action: 'delete' }]] as const
  for (const [route, data] of attempts)
    expect(await amy.post(`followlabel.${route}`, { label_id: 1, ...data })).toMatchObject({ type: 'error', message: '标签不存在' })
  expect(await lin.post('followlabel.save', { action: 'create', name: '摄影同好' })).toMatchObject({ type: 'error' })
})

it('sends only changes among the top fans', async () => {
  // Together with the 5 fans from the start there are 65, more than the 50 that the list holds.
  app.data.db.insert(members).values(Array.from({ length: 60 }, (_, index) => ({ uid: 100 + index, nickname: `fan ${index}` }))).run()
  app.data.db.insert(follows).values(Array.from({ length: 60 }, (_, index) => ({ uid: 100 + index, fuid: 1 }))).run()
  const { list, count, sync } = await lin.post<GlobalFansSnapshot>('follow.globalFans', { sync_mode: 'snapshot' })
  expect([count, list.length, list[0]!.uid]).toEqual([65, 50, 3])
  expect(list.map(({ uid }) => uid)).toEqual(sync.rank_uids)

  // Takes the last two of the 50 ranked fans: one will leave, the other will be followed back.
  const [gone, followed] = sync.rank_uids.slice(-2)
  await phone(app, gone!).post('follow.unfollow', { fuid: 1 })
  await lin.post('follow.follow', { fuid: followed })
  const delta = await lin.post<GlobalFansDelta>('follow.globalFans', { sync_mode: 'delta', sync_token: sync.token })
  // Two rows are sent: the fan who is now followed back, and the one who moves up into the free
  // place among the 50.
  expect([delta.count, delta.removed_uids, delta.upserts.length]).toEqual([64, [gone], 2])
  // Merges the replies as a phone would: for a uid in both, the later row from the delta wins. The
  // tags must then equal those the server lists, which shows that no change was left out.
  const tags = Object.fromEntries([...list, ...delta.upserts].filter(({ uid }) => uid !== gone).map(({ uid, row_etag }) => [uid, row_etag]))
  expect(tags).toEqual(delta.sync.row_etags)

  // A token the server can't use leads to a request to start over, not to an empty delta that
  // would pass for "no changes".
  expect(await lin.post('follow.globalFans', { sync_mode: 'delta', sync_token: 'nonsense' })).toMatchObject({ sync: { reset_required: true } })
})

// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { RewardAdSettleResult, RewardUserData } from '../../src/page-member/adv/adv.dto'
import type { ContributionPage } from '../../src/page-member/adv-detail/advDetail.dto'
import type { OrvaneServer } from '../app'
import { startOfDay } from '../base/dates'
import { contributions, stays } from '../data/contributions'
import { changeSite } from '../data/site'
import { type Phone, send, start } from '../testing'

interface Reply<Payload> {
  type: string
  data: Payload
}

let app: OrvaneServer
let me: Phone
let inviter: Phone

beforeEach(() => {
  [app, me, inviter] = start(3, 1)
  // The expected totals below start from zero, so contributions that exist after `start` have to
  // go.
  app.data.db.delete(contributions).run()
})

/**
 * Phone and advert service must send exactly the same text, as it identifies the video; `ts` tells
 * videos apart.
 */
const film = (ts: number) => JSON.stringify({ scene: 'rewardad', adpid: '1101', ts })
const report = (extra: string, uid = 3) => send(app, '/development/adverts', { adpid: '1101', userId: String(uid), extra })
/**
 * `callback_value` is the number of points that the phone asks for.
 */
const complete = (extra: string, callback_value = 20, phone = me) =>
  phone.post<Reply<RewardAdSettleResult>>('rewardad/complete', { callback_value, adpid: '1101', raw_detail: JSON.stringify({ isEnded: true, extra }) })
const figures = async (phone = me) => (await phone.get<Reply<RewardUserData>>('rewardad/getUserData')).data
const rows = async (phone: Phone, type: number) => (await phone.get<Reply<ContributionPage>>('rewardad/getDetailList', { type, page: 1 })).data

it('pays once for a video that both the phone and the advert service have reported, in any order', async () => {
  // A repeated report must not count as a second video.
  await report(film(1))
  await report(film(1))
  expect((await complete(film(1))).data).toMatchObject({ personal_value: 20, current_personal_contribution: 20, completed_count: 1 })
  // The first claim fixed 20 points, so asking for 60 later changes nothing and pays nothing more.
  expect((await complete(film(1), 60)).data).toMatchObject({ personal_value: 20, completed_count: 1 })

  // Here the phone comes first: the claim is stored, but answered with an error until the video is
  // reported.
  expect((await complete(film(2))).type).toBe('error')
  expect((await complete(film(2))).type).toBe('error')
  expect((await figures()).task_completed).toBe(1)
  // The late report pays the stored claim without another request from the phone: 20 + 20 = 40
  // points for two videos.
  await report(film(2))
  await report(film(2))
  expect(await figures()).toMatchObject({ personal_contribution: 40, task_completed: 2 })

  // The video was reported for member 3, so the inviter can't be paid for it.
  await report(film(3))
  expect((await complete(film(3), 20, inviter)).type).toBe('error')
  // The points of one video are clamped to 60, the upper limit in `POINTS`.
  expect((await complete(film(3), 9999)).data.personal_value).toBe(60)
  // Videos of another scene are not paid here, even if they were reported.
  await report(JSON.stringify({ scene: 'signin_ad' }))
  expect((await complete(JSON.stringify({ scene: 'signin_ad' }))).type).toBe('error')
})

it('pays for a report of the advert service that contains the member\'s token', async () => {
  const { data: { token } } = await me.post<Reply<{ token: string }>>('rewardad/prepareSettlement', { adpid: '1101' })
  // Neither the right token for another member nor an unknown token for this member may pay.
  await report(token, 1)
  await report('another token')
  expect((await figures()).task_completed).toBe(0)
  await report(token)
  await report(token)
  const { task_completed, personal_contribution } = await figures()
  expect(task_completed).toBe(1)
  // Only the lower limit in `POINTS` is checked, not the exact amount.
  expect(personal_contribution).toBeGreaterThanOrEqual(10)
})

it('gives the inviter a share, frozen until they have watched as many videos themselves', async () => {
  // Each video of 20 points gives the inviter 20 * 0.2 = 4. Both shares are frozen, as the inviter
  // hasn't watched any video yet.
  for (const ts of [1, 2]) {
    await report(film(ts))
    await complete(film(ts))
  }
  expect((await figures(inviter)).team_contribution).toBe(0)
  // The inviter's first video releases shares with a video number up to 1, so 4 of the 8 points
  // count. The same `extra` is a separate video for another member.
  await report(film(1), 1)
  await complete(film(1), 20, inviter)
  expect((await figures(inviter)).team_contribution).toBe(4)
  const { list, total } = await rows(inviter, 2)
  // The newest row comes first: the second video is still frozen, the first one released. Neither
  // is settled before the day ends.
  expect(list.map(({ from_uid, task_layer, is_lock, is_check }) => [from_uid, task_layer, is_lock, is_check])).toEqual([[3, 2, 0, 0], [3, 1, 1, 0]])
  expect(total).toBe(2)
  expect((await rows(inviter, 1)).list).toMatchObject([{ value_num: 20, day_ad_index: 1 }])
})

it('limits videos to thirty a day, and pays without a video only in the site\'s debug mode', async () => {
  const settle = () => me.post<Reply<RewardAdSettleResult>>('rewardad/debugComplete', { callback_value: 1 })
  expect((await settle()).type).toBe('error')
  changeSite(app.data, { debugsRewards: true })
  // One request more than the limit of 30, all at once, to show that simultaneous requests can't
  // exceed it.
  const types = await Promise.all(Array.from({ length: 31 }, async () => (await settle()).type))
  expect(types.filter(type => type === 'success')).toHaveLength(30)
  // Once the limit is reached, no further video can be prepared either.
  expect((await me.post('rewardad/prepareSettlement', { adpid: '1101' })).type).toBe('error')
})

it('pays for staying on the page, once for each period', async () => {
  const claim = () => me.post<Reply<{ remaining_seconds?: number, personal_value?: number }>>('rewardad/claimStayReward', {})
  // Loading the configuration starts the waiting time of 60 seconds.
  await me.get('rewardad/getConfig')
  // The margin of a few seconds allows for a slow test run.
  expect((await claim()).data.remaining_seconds).toBeGreaterThan(55)
  // A start in the distant past ends the waiting time without a real delay.
  app.data.db.update(stays).set({ since: 1 }).run()
  // The claim that succeeds restarts the waiting time, which makes the other one too early.
  const both = await Promise.all([claim(), claim()])
  expect(both.map(({ data }) => data.personal_value ?? 0).sort()).toEqual([0, 5])
  // Points for staying are personal points, but don't count as a completed video.
  expect(await figures()).toMatchObject({ personal_contribution: 5, task_completed: 0 })
})

it('reports the points of the previous day', async () => {
  // The previous day includes its last second but not midnight itself, which belongs to today. The
  // row from 50 hours before midnight is older than that day, so 2 and 4 points remain.
  const midnight = startOfDay()
  const add = (kind: 'stay' | 'team', points: number, addtime: number) => app.data.add(contributions, { uid: 3, kind, points, addtime })
  add('stay', 1, midnight)
  add('stay', 2, midnight - 1)
  add('team', 4, midnight - 3600)
  add('team', 8, midnight - 50 * 3600)
  expect(await me.get('rewardad/getBonusCenterData')).toMatchObject({ redirect: { bonus: { personal: 2, team: 4 } } })
})

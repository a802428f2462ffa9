import { and, count, eq, gte, lt, lte, ne, sum } from 'drizzle-orm'
import type { RewardAdSettleResult, RewardUserData, StayRewardResult } from '../../src/page-member/adv/adv.dto'
import type { Data } from '../base/database'
import { now, startOfDay } from '../base/dates'
import { contributions, stays, videoClaims } from '../data/contributions'
import { findMember } from '../data/members'
import { Refusal } from '../routing'
import { redeemVideo } from './videos'

/** limits for the points of one video */
export const POINTS = { min: 10, max: 60 }
export const DAILY_TASKS = 10
/** videos in a day, including those beyond the daily tasks */
const MAX_DAILY = 30
/** share of a member's points that their inviter gets in addition */
const TEAM_SHARE = 0.2
export const STAY = { seconds: 60, points: 5 }

const today = (uid: number, kind: 'video' | 'team') => and(eq(contributions.uid, uid), eq(contributions.kind, kind), gte(contributions.addtime, startOfDay()))

const videosToday = ({ db }: Data, uid: number) => db.select({ count: count() }).from(contributions).where(today(uid, 'video')).get()!.count

/** Sum of the points that aren't frozen, optionally of a period in Unix seconds. */
export function pointsOf({ db }: Data, uid: number, isTeam: boolean, [from, until] = [0, now() + 1]): number {
  const kind = isTeam ? eq(contributions.kind, 'team') : ne(contributions.kind, 'team')
  return db.select({ points: sum(contributions.points).mapWith(Number) }).from(contributions)
    .where(and(eq(contributions.uid, uid), kind, eq(contributions.frozen, false), gte(contributions.addtime, from), lt(contributions.addtime, until))).get()?.points ?? 0
}

export function figuresOf(data: Data, uid: number): RewardUserData {
  const task_completed = videosToday(data, uid)
  return {
    personal_contribution: pointsOf(data, uid, false),
    team_contribution: pointsOf(data, uid, true),
    task_total: DAILY_TASKS,
    task_completed,
    task_remaining: Math.max(0, DAILY_TASKS - task_completed),
  }
}

const teamPoints = (points: number) => Math.floor(points * TEAM_SHARE)

/** Grants points for a video. The inviter's share stays frozen until they have watched as many videos that day. */
function grantPoints(data: Data, uid: number, points: number) {
  const video = videosToday(data, uid) + 1
  data.add(contributions, { uid, kind: 'video', points, video, addtime: now() })
  data.db.update(contributions).set({ frozen: false }).where(and(today(uid, 'team'), lte(contributions.video, video))).run()
  const inviter = findMember(data, uid)?.inviter
  if (inviter)
    data.add(contributions, { uid: inviter, kind: 'team', points: teamPoints(points), from: uid, video, frozen: videosToday(data, inviter) < video, addtime: now() })
}

const isDailyLimitReached = (data: Data, uid: number) => videosToday(data, uid) >= MAX_DAILY

function checkDailyLimit(data: Data, uid: number) {
  if (isDailyLimitReached(data, uid))
    throw new Refusal('今日观看次数已用完，请明天再来')
}

const clampPoints = (points: number) => Math.min(POINTS.max, Math.max(POINTS.min, Math.floor(points) || 0))

/**
 * Records the points that the phone claims for a video, identified by `extra`. Later claims for the same video are
 * ignored.
 */
export function claimVideo(data: Data, uid: number, extra: string, points: number) {
  if (data.find(videoClaims, { uid, extra }))
    return
  checkDailyLimit(data, uid)
  data.add(videoClaims, { uid, extra, points: clampPoints(points) })
}

/**
 * Pays for a video once it has been both claimed by the phone and reported by the advert service. Returns its points,
 * also if it was paid before, or undefined while one of the two is missing.
 */
export function settleClaim(data: Data, uid: number, extra: string): number | undefined {
  const claim = data.find(videoClaims, { uid, extra })
  if (claim && !claim.paid) {
    if (isDailyLimitReached(data, uid) || !redeemVideo(data, uid, reported => reported === extra))
      return
    data.change(videoClaims, { uid, extra }, { paid: true })
    grantPoints(data, uid, claim.points)
  }
  return claim?.points
}

/** Grants points without a video, for the site's debug mode. */
export function grantWithoutVideo(data: Data, uid: number, points: number): number {
  checkDailyLimit(data, uid)
  grantPoints(data, uid, clampPoints(points))
  return clampPoints(points)
}

export function settleResult(data: Data, uid: number, points: number): RewardAdSettleResult {
  const { personal_contribution, team_contribution, task_completed } = figuresOf(data, uid)
  return {
    current_personal_contribution: personal_contribution,
    current_team_contribution: team_contribution,
    completed_count: task_completed,
    personal_value: points,
    team_value: findMember(data, uid)?.inviter ? teamPoints(points) : 0,
    callback_value: points,
  }
}

/** Starts the waiting time for the next reward for staying. */
export const beginStay = ({ db }: Data, uid: number) =>
  db.insert(stays).values({ uid, since: now() }).onConflictDoUpdate({ target: stays.uid, set: { since: now() } }).run()

export function claimStay(data: Data, uid: number): StayRewardResult {
  const since = data.find(stays, { uid })?.since ?? now()
  const remaining_seconds = since + STAY.seconds - now()
  if (remaining_seconds > 0)
    throw new Refusal(`再停留${remaining_seconds}秒即可领取`, { data: { remaining_seconds } })
  beginStay(data, uid)
  data.add(contributions, { uid, kind: 'stay', points: STAY.points, addtime: now() })
  return {
    current_personal_contribution: pointsOf(data, uid, false),
    current_team_contribution: pointsOf(data, uid, true),
    personal_value: STAY.points,
  }
}

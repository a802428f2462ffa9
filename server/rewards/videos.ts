import { and, count, desc, eq, gt, or } from 'drizzle-orm'
import type { RewardAdSettings } from '../../src/page-member/signin/signin.dto'
import type { RewardAdPayload } from '../../src/utils/rewardAd/rewardAd.dto'
import type { Data } from '../base/database'
import { dayText, now } from '../base/dates'
import { balanceOf } from '../data/accounts'
import { videoRewards, watchedVideos } from '../data/rewards'
import { siteOf } from '../data/site'
import { isRealNameVerified } from '../members/identities'
import { isTeenager } from '../members/teenagerMode'
import { move } from '../money/ledger'
import type { Call } from '../routing'
import { Refusal, success, text } from '../routing'

const DAILY_VIDEOS = 10
/** The first `videos` are paid at the full rate, later ones at `LATER_CENTS`, in hundredths of a flow ticket. */
const FULL_RATE = { videos: 100, cents: 2500 }
const LATER_CENTS = 500
const REST = { after: 5, seconds: 300 }
/** Daily limits for all members on one device or IP address; several members may share one. */
const DAILY_OF_DEVICE = 20
const DAILY_OF_ADDRESS = 200
/** seconds for which a report can be redeemed */
const REPORT_VALIDITY = 600

/** Scenes that the advert service reports, by the page that showed the video. */
const scenes: Record<string, string> = { signin: 'signin_ad', provider: 'provider_ad' }

export interface VideoReport {
  adpid: string
  userId: string
  extra: string
}

/** Records a video that was watched to the end. The advert service may report the same one several times. */
export function reportVideo({ db }: Data, { adpid, userId, extra }: VideoReport) {
  db.insert(watchedVideos).values({ uid: Number(userId) || 0, adpid, extra, addtime: now() }).onConflictDoNothing().run()
}

/** Marks one reported video as rewarded. Returns false if there is none. */
export function redeemVideo(data: Data, uid: number, isMeant: (extra: string) => boolean): boolean {
  const reported = data.db.select().from(watchedVideos)
    .where(and(eq(watchedVideos.uid, uid), eq(watchedVideos.rewarded, false), gt(watchedVideos.addtime, now() - REPORT_VALIDITY))).all()
  const video = reported.find(({ extra }) => isMeant(extra))
  return video !== undefined && data.change(watchedVideos, { id: video.id }, { rewarded: true }) > 0
}

/** The scene in the `extra` text of a report. */
export function sceneOf(extra: string): unknown {
  try {
    return (JSON.parse(extra) as { scene?: unknown } | null)?.scene
  }
  catch {
    return undefined
  }
}

interface Watcher {
  uid: number
  source: string
  device: string
  address: string
}

/** The device id that the phone sends; empty if it is missing or invalid, so that only the IP address counts. */
const deviceOf = (value: unknown) => /^[\w-]{8,64}$/.exec(text(value))?.[0] ?? ''

/** Today's rewarded videos of a member on all pages, the latest first. */
function videosToday(data: Data, uid: number) {
  return data.db.select().from(videoRewards)
    .where(and(eq(videoRewards.uid, uid), eq(videoRewards.day, dayText())))
    .orderBy(desc(videoRewards.addtime)).all()
}

function remainingRest(videos: { addtime: number }[]): number {
  const isRest = videos.length > 0 && videos.length < DAILY_VIDEOS && videos.length % REST.after === 0
  return isRest ? Math.max(0, videos[0]!.addtime + REST.seconds - now()) : 0
}

function isDeviceLimitReached({ db }: Data, { device, address }: Watcher): boolean {
  const paid = (where: ReturnType<typeof or>) => db.select({ count: count() }).from(videoRewards).where(and(eq(videoRewards.day, dayText()), where)).get()!.count
  return (device !== '' && paid(eq(videoRewards.device, device)) >= DAILY_OF_DEVICE) || paid(eq(videoRewards.address, address)) >= DAILY_OF_ADDRESS
}

/** Settings and progress for the page that shows rewarded videos. */
export function videoSettings({ data, params, address }: Call, uid: number): RewardAdSettings {
  const { adverts, videosNeedRealname } = siteOf(data)
  const watcher = { uid, source: 'signin', device: deviceOf(params.device_id), address }
  const videos = videosToday(data, uid)
  const isOpen = adverts && !isTeenager(data, uid)
  return {
    daily_count: isOpen ? DAILY_VIDEOS : 0,
    tier_total: FULL_RATE.videos,
    reward_per: FULL_RATE.cents / 100,
    today_watched: videos.length,
    reward_adpids: isOpen ? ['1001', '1002'] : [],
    multi_blocked: Number(isDeviceLimitReached(data, watcher)),
    require_realname: Number(videosNeedRealname),
    realname_verified: Number(isRealNameVerified(data, uid)),
    rest_remaining_seconds: remainingRest(videos),
  }
}

function refusalFor(data: Data, watcher: Watcher): Refusal | undefined {
  const { adverts, videosNeedRealname } = siteOf(data)
  const videos = videosToday(data, watcher.uid)
  const rest = remainingRest(videos)
  if (!adverts)
    return new Refusal('当前暂未开放观看广告')
  if (videosNeedRealname && !isRealNameVerified(data, watcher.uid))
    return new Refusal('请先完成实名认证后再观看广告领取奖励', { data: { need_realname: 1 } })
  if (videos.length >= DAILY_VIDEOS)
    return new Refusal('今日观看次数已用完，请明天再来')
  if (isDeviceLimitReached(data, watcher))
    return new Refusal('当前设备/网络今日奖励名额已用完', { data: { multi_blocked: 1 } })
  if (rest)
    return new Refusal('休息一下，稍后再继续观看', { data: { rest_remaining_seconds: rest } })
}

/** Pays a member for a reported video. Idempotent: a request with the same `nonce` gets the same answer. */
export function settleVideo({ data, params, address }: Call, uid: number) {
  const source = params.source === 'provider' ? 'provider' : 'signin'
  const nonce = text(params.nonce)
  const watcher = { uid, source, device: deviceOf(params.device_id), address }
  if (!/^[\w-]{1,64}$/.test(nonce))
    throw new Refusal('参数错误')

  let paid = data.find(videoRewards, { uid, nonce })
  if (!paid) {
    const refusal = refusalFor(data, watcher)
    if (refusal)
      throw refusal
    if (!redeemVideo(data, uid, extra => sceneOf(extra) === scenes[source]))
      throw new Refusal('广告平台未确认本次观看，暂无法发放奖励')
    const cents = data.count(videoRewards, { uid, source }) < FULL_RATE.videos ? FULL_RATE.cents : LATER_CENTS
    paid = data.add(videoRewards, { ...watcher, nonce, cents, day: dayText(), addtime: now() })
    move(data, { account: 'credit1', to: uid, cents, remark: '观看广告奖励' })
  }
  const videos = videosToday(data, uid)
  return success('', { data: {
    reward: paid.cents / 100,
    balance: balanceOf(data, uid, 'credit1') / 100,
    today_watched: videos.length,
    rest_remaining_seconds: remainingRest(videos),
  } satisfies RewardAdPayload })
}

/*
 * Serves the daily check-in page. Loading its data performs the check-in itself and returns the
 * result with balance, benefits and video settings. The other handlers sign the automatic
 * placement, settle a watched video and add up the time spent per activity.
 */
import { sql } from 'drizzle-orm'
import type { SigninPageData } from '../../src/page-member/signin/signin.dto'
import { accountNames, balanceOf } from '../data/accounts'
import { activities } from '../data/members'
import { placementOffer, signPlacement } from '../rewards/autoPlacement'
import { benefits, checkIn } from '../rewards/checkIns'
import { settleVideo, videoSettings } from '../rewards/videos'
import type { Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'
import { maskedMobile } from '../signIn/mobileNumbers'

const kinds = ['online', 'album']
const MAX_REPORT_LENGTH = 7200

const rules = '每天首次打开本页即完成签到，连续签到奖励递增，中断后重新计算。\n观看广告的奖励在完整观看并经广告平台确认后发放。'

export const routes: Routes = {
  'signin/getPageData'(call) {
    const { data } = call
    const { uid, nickname, avatar, mobile } = signedIn(call)
    // This writes, although the route reads like a query. It runs before the balance is read
    // below, so anything the check-in credits is already included.
    const sign = checkIn(data, uid)
    return success('', { data: {
      user: { nickname, avatar, mobile: maskedMobile(mobile) },
      sign,
      credit_name: accountNames.credit1,
      balance: balanceOf(data, uid, 'credit1') / 100,
      ad: videoSettings(call, uid),
      benefits,
      rules_text: rules,
      auto_place_sign: placementOffer(data, uid),
    } satisfies SigninPageData })
  },

  'signin/signAutoPlace'(call) {
    signPlacement(call.data, signedIn(call).uid)
    return success('', { data: { signed: true } })
  },

  'signin/watchAdComplete': call => settleVideo(call, signedIn(call).uid),

  'signin/reportActivity'(call) {
    const { uid } = signedIn(call)
    const type = text(call.params.type)
    if (!kinds.includes(type))
      throw new Refusal('参数错误')
    // Limits a single report, not the stored total: -5 counts as 0 and 9000 as 7200.
    const seconds = Math.min(MAX_REPORT_LENGTH, Math.max(0, whole(call.params.seconds)))
    // There is one row per member and type, which needs a unique key on both columns. A later
    // report adds to it: 100 stored seconds and 50 new ones return 150.
    return call.data.db.insert(activities).values({ uid, type, seconds })
      .onConflictDoUpdate({ target: [activities.uid, activities.type], set: { seconds: sql`${activities.seconds} + ${seconds}` } })
      .returning({ seconds: activities.seconds }).get()
  },
}

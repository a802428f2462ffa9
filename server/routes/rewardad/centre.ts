import type { Data } from '../../base/database'
import type { Call, Routes } from '../../routing'
import { and, count, eq, exists, gt, lt, sum } from 'drizzle-orm'
import { taskStates } from '../../../src/shared/recommendationTasks'
import { nodesOf } from '../../advertising/nodes'
import { minuteText, now, spanOfDay, yesterday } from '../../base/dates'
import { adverts, dividends } from '../../data/advertising'
import { commissions } from '../../data/commissions'
import { type Account, movements } from '../../data/accounts'
import { exposures } from '../../data/exposures'
import { members } from '../../data/members'
import { cardPool, recommendations } from '../../data/recommendations'
import { pointsOf } from '../../rewards/contributions'
import { signedIn, success, text } from '../../routing'

/** Yuan that one new contact is thought to be worth. */
const WORTH = 5

const total = <Row>(rows: Row[], valueOf: (row: Row) => number) => rows.reduce((sum, row) => sum + valueOf(row), 0)

/** The reply of each tab also says whose figures they are. */
function figures({ data, member }: Call, given: object) {
  const { uid, nickname, avatar } = signedIn({ member })
  const stars = data.find(exposures, { uid })?.stars ?? 0
  const isFrozen = nodesOf(data, uid).some(({ main, frozen }) => main && frozen)
  return success('', { redirect: { ...given, userInfo: { uid, nickname, avatar, mainStarLevel: stars, status: isFrozen ? '冻结' : '正常' } } })
}

/** What has come into an account, or left it, before a time. */
function moved({ db }: Data, uid: number, account: Account, until: number, isIncome = true): number {
  const direction = isIncome ? gt(movements.cents, 0) : lt(movements.cents, 0)
  const found = db.select({ cents: sum(movements.cents).mapWith(Number) }).from(movements)
    .where(and(eq(movements.uid, uid), eq(movements.account, account), lt(movements.addtime, until), direction)).get()
  return Math.abs(found?.cents ?? 0) / 100
}

function flowUntil(data: Data, uid: number, until: number) {
  const { db } = data
  const invited = db.select({ count: count() }).from(members)
    .where(and(eq(members.inviter, uid), exists(db.select().from(cardPool).where(and(eq(cardPool.uid, members.uid), lt(cardPool.addtime, until)))))).get()!
  const earned = db.select({ cents: sum(commissions.cents).mapWith(Number) }).from(commissions)
    .where(and(eq(commissions.uid, uid), eq(commissions.account, 'credit1'), lt(commissions.addtime, until))).get()
  const swapTimes = db.select({ count: count() }).from(recommendations).where(and(eq(recommendations.target, uid), lt(recommendations.addtime, until))).get()!.count
  const doneTasks = db.select({ count: count() }).from(recommendations)
    .where(and(eq(recommendations.uid, uid), eq(recommendations.status, taskStates.confirmed), lt(recommendations.confirmed, until))).get()!.count
  return {
    activatePeople: invited.count,
    activateReward: (earned?.cents ?? 0) / 100,
    doneTasks,
    swapTimes,
    accSwapTimes: nodesOf(data, uid).filter(({ addtime }) => addtime < until).length,
    accTickets: moved(data, uid, 'credit1', until),
    entityValue: swapTimes * WORTH,
  }
}

export const routes: Routes = {
  'rewardad/getAdvertiserCenterData'(call) {
    const { uid } = signedIn(call)
    const bought = call.data.rows(adverts, { uid })
    return figures(call, { stats: {
      expose: total(bought, ({ shown }) => shown),
      click: call.data.find(cardPool, { uid })?.views ?? 0,
      remainExpose: total(bought, ({ exposure, shown }) => exposure - shown),
      convert: total(bought, ({ found }) => found),
    } })
  },

  'rewardad/getFlowCenterData'(call) {
    const { uid } = signedIn(call)
    const { data } = call
    const until = spanOfDay(text(call.params.period))?.[1] ?? now() + 1
    return figures(call, {
      flow: flowUntil(data, uid, until),
      redPacket: { totalReceive: moved(data, uid, 'network_points', until), totalSend: moved(data, uid, 'network_points', until, false) },
    })
  },

  'rewardad/getBonusCenterData'(call) {
    const { uid } = signedIn(call)
    const shares = call.data.rows(dividends, { uid })
    const day = yesterday()
    return figures(call, { bonus: {
      personal: pointsOf(call.data, uid, false, spanOfDay(day)),
      team: pointsOf(call.data, uid, true, spanOfDay(day)),
      platform: total(shares.filter(share => share.day === day), ({ cents }) => cents) / 100,
      newbie: total(shares, ({ cents }) => cents) / 100,
    } })
  },

  'rewardad/getNodeCenterData'(call) {
    const { uid } = signedIn(call)
    const { data } = call
    const recommended = data.count(recommendations, { target: uid })
    return figures(call, { list: nodesOf(data, uid).map(({ id, main, stars, upgrade, addtime }) => ({
      poolId: id,
      starLevel: stars,
      upgraded: upgrade ? '待升级' : '无需升级',
      recommendTimes: main ? recommended : 0,
      flowBonus: (total(data.rows(adverts, { uid, node: id }), ({ cents }) => cents) * 2 / 10_000).toFixed(2),
      createdAt: minuteText(addtime),
    })) })
  },
}

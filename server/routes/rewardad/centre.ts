/*
 * Builds the figures for the advertiser, flow, bonus and node tabs of the reward centre. Each
 * handler takes the uid of the signed-in member, sums stored rows or asks the rewards code, and
 * hands its own part to `figures`. That function adds the member's card and puts both under
 * `redirect`, so the tabs share one reply shape.
 */
import { nodesOf } from '../../advertising/nodes'
import { minuteText, now, spanOfDay, yesterday } from '../../base/dates'
import { adverts, dividends } from '../../data/advertising'
import { exposures } from '../../data/exposures'
import { cardPool, recommendations } from '../../data/recommendations'
import { flowUntil, movedUntil } from '../../rewards/centre'
import { pointsOf } from '../../rewards/contributions'
import type { Call, Routes } from '../../routing'
import { signedIn, success, text } from '../../routing'

const totalOf = <Row>(rows: Row[], valueOf: (row: Row) => number) => rows.reduce((sum, row) => sum + valueOf(row), 0)

/** Adds the member to the figures of a tab. */
function figures({ data, member }: Call, given: object) {
  const { uid, nickname, avatar } = signedIn({ member })
  const stars = data.find(exposures, { uid })?.stars ?? 0
  // Only a frozen main node marks the member as frozen. Other frozen nodes leave the status
  // normal.
  const isFrozen = nodesOf(data, uid).some(({ main, frozen }) => main && frozen)
  return success('', { redirect: { ...given, userInfo: { uid, nickname, avatar, mainStarLevel: stars, status: isFrozen ? '冻结' : '正常' } } })
}

export const routes: Routes = {
  'rewardad/getAdvertiserCenterData'(call) {
    const { uid } = signedIn(call)
    const bought = call.data.rows(adverts, { uid })
    // Clicks are the views of the member's card, 0 without a card in the pool, while the rest is
    // summed over the bought adverts. An advert with 1000 exposures of which 300 were shown adds
    // 700 to `remainExpose`.
    return figures(call, { stats: {
      expose: totalOf(bought, ({ shown }) => shown),
      click: call.data.find(cardPool, { uid })?.views ?? 0,
      remainExpose: totalOf(bought, ({ exposure, shown }) => exposure - shown),
      convert: totalOf(bought, ({ found }) => found),
    } })
  },

  'rewardad/getFlowCenterData'(call) {
    const { uid } = signedIn(call)
    const { data } = call
    // The bound is the second value of the day's span. If `period` yields no day, it lies one past
    // the present moment.
    const until = spanOfDay(text(call.params.period))?.[1] ?? now() + 1
    return figures(call, {
      flow: flowUntil(data, uid, until),
      redPacket: { totalReceive: movedUntil(data, uid, 'network_points', until), totalSend: movedUntil(data, uid, 'network_points', until, false) },
    })
  },

  'rewardad/getBonusCenterData'(call) {
    const { uid } = signedIn(call)
    // All dividends of the member are loaded once, because `newbie` sums every day while
    // `platform` keeps yesterday's rows only. Both turn cents into units: 1250 cents become 12.5.
    const shares = call.data.rows(dividends, { uid })
    const day = yesterday()
    return figures(call, { bonus: {
      personal: pointsOf(call.data, uid, false, spanOfDay(day)),
      team: pointsOf(call.data, uid, true, spanOfDay(day)),
      platform: totalOf(shares.filter(share => share.day === day), ({ cents }) => cents) / 100,
      newbie: totalOf(shares, ({ cents }) => cents) / 100,
    } })
  },

  'rewardad/getNodeCenterData'(call) {
    const { uid } = signedIn(call)
    const { data } = call
    // Recommendations are stored per member and not per node, so the total appears on the main
    // node and the others show 0. Repeating it would count it twice.
    const recommended = data.count(recommendations, { target: uid })
    // `flowBonus` is 2% of what the node's adverts cost, turned from cents into units in the same
    // step: 50,000 cents * 2 / 10,000 gives "10.00".
    return figures(call, { list: nodesOf(data, uid).map(({ id, main, stars, upgrade, addtime }) => ({
      poolId: id,
      starLevel: stars,
      upgraded: upgrade ? '待升级' : '无需升级',
      recommendTimes: main ? recommended : 0,
      flowBonus: (totalOf(data.rows(adverts, { uid, node: id }), ({ cents }) => cents) * 2 / 10_000).toFixed(2),
      createdAt: minuteText(addtime),
    })) })
  },
}

/*
 * Lets certified operators exchange lucky-bag points for balance, up to a daily limit. Each
 * exchange is stored with the phone's request id, and these rows serve two purposes: they reveal
 * repeated requests and add up to the amount used today.
 */
import { and, eq, gte, sum } from 'drizzle-orm'
import type { ExchangeInfo } from '../../src/page-operator/operator.dto'
import { exchange, toCents } from '../../src/shared/money'
import type { Data } from '../base/database'
import { now, startOfDay } from '../base/dates'
import { balanceOf } from '../data/accounts'
import { fudaiExchanges } from '../data/operators'
import { move } from '../money/ledger'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { certifiedOperator, findOperator } from './profiles'

const RATIO = 0.8
/** percent */
const FEE = 5
const MIN_AMOUNT = 100
/** Limit for a day. Both amounts are in hundredths of a point. */
const DAILY_LIMIT = 50_000

function exchangedToday({ db }: Data, uid: number): number {
  const today = and(eq(fudaiExchanges.uid, uid), gte(fudaiExchanges.addtime, startOfDay()))
  // The sum is null on a day without exchanges, and otherwise arrives as text, hence the
  // conversion.
  return Number(db.select({ cents: sum(fudaiExchanges.cents) }).from(fudaiExchanges).where(today).get()?.cents ?? 0)
}

export function exchangeInfo(data: Data, uid: number): ExchangeInfo {
  return {
    enabled: true,
    is_operator: findOperator(data, uid) !== undefined,
    ratio: RATIO,
    fee_rate: FEE,
    daily_remaining: Math.max(0, DAILY_LIMIT - exchangedToday(data, uid)) / 100,
    unlimited: false,
    balance: balanceOf(data, uid, 'network_points') / 100,
    min_fudai: MIN_AMOUNT / 100,
    asset_name: '人气福袋',
  }
}

export function exchangeLuckyBagPoints(call: Call) {
  const { data, params } = call
  const { me: { uid } } = certifiedOperator(call)
  const cents = toCents(text(params.fudai_amount))
  const request = text(params.request_id)
  if (!request || request.length > 64)
    throw new Refusal('请求无效，请重试')
  // The phone repeats the request when the reply to the first one got lost.
  if (data.find(fudaiExchanges, { uid, request }))
    return
  // Below the lookup on purpose: a repeated request ends quietly even if the first one used up the
  // daily limit.
  if (cents === undefined)
    throw new Refusal('兑换数量最多两位小数')
  if (cents < MIN_AMOUNT)
    throw new Refusal(`最少兑换${MIN_AMOUNT / 100}个福袋`)
  // With 45,000 already exchanged, 5000 more is allowed and 5001 is refused.
  if (exchangedToday(data, uid) + cents > DAILY_LIMIT)
    throw new Refusal('超过今日可兑换数量')
  // `exchange` works in whole units, so the amount is divided by 100 here and the net result is
  // rounded back to cents.
  const { net } = exchange(cents / 100, RATIO, FEE)
  move(data, { account: 'network_points', from: uid, cents, remark: '福袋兑换余额' })
  move(data, { account: 'credit2', to: uid, cents: Math.round(net * 100), remark: '福袋兑换' })
  data.add(fudaiExchanges, { uid, request, cents, addtime: now() })
}

/*
 * Holds the rules for trading credit with a provider, as functions that take the loaded trade and
 * return a text or nothing. `allowancesOf` works out the limits of a sale once, and both the error
 * after typing and the notes below the form build on it. The purchase rules come in two steps, one
 * before and one after the confirmation. Each check stops at the first broken rule, so their order
 * decides which message appears.
 */
import { CREDIT_LOT } from '@/shared/creditLot'
import { pointsName } from '@/utils/money/accountNames'
import { totalOf } from '../prices'
import type { PaymentOption, ProviderTradeData } from '../provider.dto'

/**
 * With `providerInfo` required, the rules can read it without checking for its absence.
 */
export type Trade = ProviderTradeData & Required<Pick<ProviderTradeData, 'providerInfo'>>

export const creditName = ({ creditname }: Pick<ProviderTradeData, 'creditname'>) => pointsName(creditname)

/**
 * `||` also passes over a minimum of 0: the purchase minimum counts first, then the common one,
 * then one lot.
 */
export const minPurchase = ({ buyMinTradeAmount, minTradeAmount }: Trade) => buyMinTradeAmount || minTradeAmount || CREDIT_LOT
const minSale = ({ sellMinTradeAmount, minTradeAmount }: Trade) => sellMinTradeAmount || minTradeAmount || CREDIT_LOT

/** What is left of an allowance; undefined when it is unlimited. */
const leftOf = (unlimited = true, remaining = -1) => unlimited || remaining < 0 ? undefined : remaining

/** How much credit the member may still sell, by each rule; undefined where a rule doesn't apply. */
export function allowancesOf(trade: Trade) {
  const { has_purchase_demand, daily_unlimited, daily_limit_per_user, daily_remaining } = trade.providerInfo
  // The flag must be exactly `false`; if it is absent, no daily limit applies.
  const isDaily = has_purchase_demand && daily_unlimited === false && daily_limit_per_user > 0
  const { adv_quota_spent: spent, adv_quota_non_adv: opened } = trade
  return {
    daily: isDaily ? Math.max(0, daily_remaining) : undefined,
    outflow: leftOf(trade.outflow_unlimited, trade.outflow_remaining),
    quota: leftOf(trade.adv_quota_unlimited, trade.adv_quota_remaining),
    /** what the quota depends on: "spent" on adverts, "opened" by this provider to members who spent nothing, or "none" */
    source: spent > 0 ? 'spent' : opened > 0 ? 'opened' : 'none',
  } as const
}

/** The error to show before the member is asked to confirm a purchase. */
export function purchaseInputError(trade: Trade, amount: string, payment?: PaymentOption): string | undefined {
  const { sell_price, available_points } = trade.providerInfo
  // Written as a negation to catch text that is no number as well: "abc" gives NaN, and NaN > 0 is
  // false.
  if (!(Number(amount) > 0))
    return '请输入购买数量'
  if (!payment?.id)
    return '请选择支付方式'
  // Only the balance can be compared here; other ways of payment pass.
  if (payment.id === 'balance' && Number(totalOf(amount, sell_price)) > Number(payment.balance))
    return '您的余额不足，请选择其他支付方式'
  if (Number(amount) > available_points)
    return `服务商库存不足，当前可售：${available_points}`
}

/** The error to show after the confirmation. */
export function purchaseLimitError(trade: Trade, amount: string): string | undefined {
  if (Number(amount) < minPurchase(trade))
    return `购买数量不能低于${minPurchase(trade)}${creditName(trade)}`
  // Any remainder is an error, including that of a fraction such as 100.5.
  if (Number(amount) % CREDIT_LOT)
    return '购买数量必须为100的倍数'
  if (Number(amount) > trade.providerInfo.available_points)
    return '服务商库存不足'
}

/**
 * Chooses the text once `saleError` has found the amount above the quota. The source "none" comes
 * first, since "used up" would mislead a member who never had a quota.
 */
function quotaExceeded(trade: Trade, left: number): string {
  const credit = creditName(trade)
  const { source } = allowancesOf(trade)
  if (source === 'none')
    return '您尚未在广告主购买过套餐，暂无可卖额度'
  if (left > 0)
    return `超出可卖额度，最多还能卖出 ${left}${credit}`
  return source === 'opened'
    ? `您的可卖额度已用完（该服务商对未在广告主消费过的用户开放 ${trade.adv_quota_non_adv}${credit} 额度）`
    : '您的可卖额度已用完，继续在广告主投流可提升额度'
}

/**
 * Checks all rules of a sale. With an outflow of 300 and a quota of 200, typing 500 reports the
 * outflow and its 300, while 250 passes that check and reports the quota.
 */
export function saleError(trade: Trade, typed: string): string | undefined {
  const amount = Number(typed)
  const credit = creditName(trade)
  const { outflow, quota, daily } = allowancesOf(trade)
  const { purchasing_points } = trade.providerInfo
  if (!(amount > 0))
    return '请输入卖出数量'
  if (amount < minSale(trade))
    return `卖出数量不能低于${minSale(trade)}${credit}`
  // 0 is a real limit, so the test is for `undefined`. At 0 the text says the allowance is used up
  // instead of offering "0 more".
  if (outflow !== undefined && amount > outflow)
    return outflow ? `超出当前会员等级的转出额度，最多还能转出 ${outflow}${credit}` : `当前会员等级的${credit}转出额度已用完，升级会员可解除限制`
  if (quota !== undefined && amount > quota)
    return quotaExceeded(trade, quota)
  if (amount % CREDIT_LOT)
    return '卖出数量必须为100的倍数'
  if (amount > trade.myPoints)
    return `您的${credit}不足，当前拥有：${trade.myPoints}`
  // As with the outflow, a daily rest of 0 has its own text.
  if (daily !== undefined && amount > daily)
    return daily ? `超出今日可出售额度，今日最多还能卖出 ${daily} ${credit}` : `您今日向该服务商出售的${credit}已达上限，请明日再试`
  if (amount > purchasing_points)
    return `收购需求剩余数量不足，当前剩余：${purchasing_points}`
}

/** Explains all limits of a sale below the form. */
export function sellNotes(trade: Trade): string {
  const credit = creditName(trade)
  const { outflow, quota, daily, source } = allowancesOf(trade)
  const { adv_quota_multiple: multiple, adv_quota_non_adv: opened, adv_quota_spent: spent } = trade
  // All three texts are built, but one is used at most, and none when the quota is unlimited, so
  // an undefined `quota` is never displayed.
  const quotas = {
    none: `；您尚未在广告主购买过套餐，暂无可卖额度；在广告主购买套餐后即可按订单金额的 ${multiple} 倍获得额度`,
    opened: `；该服务商对未在广告主消费过的用户开放 ${opened} ${credit} 额度，您还可卖出 ${quota} ${credit}；在广告主购买套餐后可获得更高额度`,
    spent: `；您在广告主累计消费折算 ${spent} ${credit}，按 ${multiple} 倍折算后还可卖出 ${quota} ${credit}，继续在广告主投流可提升额度`,
  }
  // A limit that doesn't apply yields `false`, which the filter removes before the parts are
  // joined.
  return [
    `最低卖出${minSale(trade)}${credit}，数量必须为100的倍数`,
    daily !== undefined && `；该服务商限每人每日最多出售 ${trade.providerInfo.daily_limit_per_user} ${credit}，每天 0 点重置`,
    outflow !== undefined && `；当前会员等级累计还可转出 ${outflow} ${credit}（与私聊转赠共享额度），升级会员可解除限制`,
    quota !== undefined && quotas[source],
  ].filter(Boolean).join('')
}

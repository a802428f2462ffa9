/*
 * Holds the rules and bookkeeping for credit trades between members and providers. partnerOf
 * settles whether the two may deal at all; sellToProvider and deliverCredit don't ask that again.
 * Both then move credit one way and money the other through the ledger and add a trade row. The
 * daily limit and the quota are summed from those rows, so a trade without its row would escape
 * them. Amounts are whole credits, prices are cents for a lot, and credit in the ledger is counted
 * in hundredths.
 */
import { and, eq, sql, sum } from 'drizzle-orm'
import type { ProviderInfo } from '../../src/page-provider/provider.dto'
import { CREDIT_LOT } from '../../src/shared/creditLot'
import type { Data } from '../base/database'
import { dayText, fullTime, now } from '../base/dates'
import { balanceOf, TICKETS_FOR_YUAN } from '../data/accounts'
import { spentOnAdverts } from '../data/advertising'
import type { Member } from '../data/members'
import { activeMember, findMember } from '../data/members'
import type { Demand, Provider } from '../data/providers'
import { findProvider, openDemand, providers, purchaseDemands, providerTrades } from '../data/providers'
import { isTeenager } from '../members/teenagerMode'
import { Refusal } from '../routing'
import { move } from './ledger'
import { ticketsLeft } from './transfers'

/** Members may sell this multiple of their spending on adverts, unless the provider sets its own. */
export const PLATFORM_MULTIPLE = 5

/**
 * Turns the stored cents for a lot into yuan for one credit: with a lot of 100, 550 becomes 0.055.
 */
export const perCredit = (price: number) => price / CREDIT_LOT / 100

/** The member's flow tickets, in whole numbers. */
export const creditOf = (data: Data, uid: number) => Math.floor(balanceOf(data, uid, 'credit1') / 100)

function isInTeam({ db }: Data, uid: number, leader: number): boolean {
  // Climbs from the member to their inviter, that person's inviter and so on, so indirect
  // invitations count as well. UNION drops uids that were already found, which ends the recursion
  // even if the invitations form a circle.
  return db.get(sql`
    WITH RECURSIVE leaders(uid) AS (
      SELECT inviter FROM members WHERE uid = ${uid}
      UNION SELECT members.inviter FROM members JOIN leaders ON members.uid = leaders.uid
    )
    SELECT 1 FROM leaders WHERE uid = ${leader}`) !== undefined
}

/** Finds a provider who can trade: undefined for inactive members and in teenager mode. */
export function openProvider(data: Data, uid: number): Provider | undefined {
  return activeMember(data, uid) && !isTeenager(data, uid) ? findProvider(data, uid) : undefined
}

/** Whether the provider trades with this member: some do only with their own team. */
export const mayTrade = (data: Data, { uid, team_only }: Provider, member: number) => !team_only || uid === member || isInTeam(data, member, uid)

function traded({ db }: Data, where: ReturnType<typeof and>): number {
  return db.select({ amount: sum(providerTrades.amount).mapWith(Number) }).from(providerTrades).where(where).get()?.amount ?? 0
}

/** How much credit the member can still sell today; undefined without a limit. */
function leftToday(data: Data, { id, daily }: Demand, uid: number): number | undefined {
  // A limit of 0 falls through and returns undefined, which is different from a result of 0, when
  // today's share is used up. Callers must therefore compare with undefined and not test for
  // truth. Only sales to this demand count, so a new demand starts afresh.
  if (daily)
    return Math.max(0, daily - traded(data, and(eq(providerTrades.demand, id), eq(providerTrades.uid, uid), eq(providerTrades.day, dayText()))))
}

function quota(data: Data, provider: Provider, uid: number) {
  const spent = Math.floor(spentOnAdverts(data, uid) * TICKETS_FOR_YUAN / 100)
  const multiple = provider.multiple || PLATFORM_MULTIPLE
  // Counts everything that the member has ever sold to this provider, whatever the day or demand.
  const sold = traded(data, and(eq(providerTrades.provider, provider.uid), eq(providerTrades.uid, uid), eq(providerTrades.kind, 'sell')))
  // Someone with 40 spent and a multiple of 5 may sell 200; after 150 sold, 50 remain. Without
  // spending on adverts, the provider's fixed allowance replaces the product. The result stays at
  // 0 if more was sold than the present settings permit.
  return { spent, multiple, remaining: Math.max(0, (spent ? spent * multiple : provider.opened) - sold) }
}

export function providerInfo(data: Data, { uid, approved, price }: Provider, viewer: number): ProviderInfo {
  const { nickname = '', avatar = '' } = findMember(data, uid) ?? {}
  const demand = openDemand(data, uid)
  // Without a demand this is undefined too, so the reply says unlimited with -1 remaining;
  // has_purchase_demand tells the two cases apart.
  const left = demand && leftToday(data, demand, viewer)
  return {
    uid,
    nickname,
    avatar,
    approved_at: fullTime(approved),
    sell_price: perCredit(price),
    purchase_price: perCredit(demand?.price ?? 0),
    available_points: price ? creditOf(data, uid) : 0,
    purchasing_points: demand ? demand.amount - demand.bought : 0,
    has_purchase_demand: demand !== undefined,
    daily_limit_per_user: demand?.daily ?? 0,
    daily_remaining: left ?? -1,
    daily_unlimited: left === undefined,
  }
}

/** The limits for what the member can sell to the provider. */
export function sellAllowances(data: Data, provider: Provider, member: Member) {
  // Counted in hundredths of a credit, with undefined for no limit. The page gets whole credits,
  // rounded down, or -1 together with the unlimited flag.
  const outflow = ticketsLeft(data, member)
  const { spent, multiple, remaining } = quota(data, provider, member.uid)
  return {
    outflow_unlimited: outflow === undefined,
    outflow_remaining: outflow === undefined ? -1 : Math.max(0, Math.floor(outflow / 100)),
    adv_quota_unlimited: false,
    adv_quota_remaining: remaining,
    adv_quota_spent: spent,
    adv_quota_multiple: multiple,
    adv_quota_non_adv: provider.opened,
  }
}

export function checkAmount(amount: number) {
  // This must stay beside the test for multiples, which 0 and negative lots such as -100 would
  // pass.
  if (amount < CREDIT_LOT)
    throw new Refusal(`数量不能低于${CREDIT_LOT}`)
  if (amount % CREDIT_LOT)
    throw new Refusal(`数量必须为${CREDIT_LOT}的倍数`)
}

/**
 * Gives whole cents only for amounts that are multiples of a lot, which checkAmount ensures. 300
 * credits at 550 cents for a lot of 100 cost 3 * 550 = 1650.
 */
export const costOf = (amount: number, price: number) => amount / CREDIT_LOT * price

/** Finds the provider for a trade; throws unless the member may trade with them. */
export function partnerOf(data: Data, uid: number, member: Member): Provider {
  const provider = openProvider(data, uid)
  if (!provider)
    throw new Refusal('该用户不是服务商')
  if (uid === member.uid)
    throw new Refusal('不能与自己交易')
  if (!mayTrade(data, provider, member.uid))
    throw new Refusal('该服务商仅与本团队成员交易')
  return provider
}

/** Transfers the paid credit from the provider to the buyer. */
export function deliverCredit(data: Data, { provider, uid, amount, cents, tid }: { provider: number, uid: number, amount: number, cents: number, tid?: string }) {
  // An order can be paid a while after it was created, and others may have bought the stock in the
  // meantime, so the earlier check isn't enough.
  if (creditOf(data, provider) < amount)
    throw new Refusal('服务商库存不足')
  // Only credits the provider: the buyer's money must have been taken before, as buyFromBalance
  // does.
  move(data, { account: 'credit2', to: provider, cents, remark: '出售流量券', tid })
  move(data, { account: 'credit1', from: provider, to: uid, cents: amount * 100, remark: '出售流量券', received: '向服务商购买', tid })
  // The price is worked back from what was paid, for example 1650 * 100 / 300 = 550, so the row
  // stays true even if the provider has changed the price since the order.
  data.add(providerTrades, { provider, uid, kind: 'buy', amount, price: cents * CREDIT_LOT / amount, cents, day: dayText(), addtime: now() })
}

/**
 * All checks come before the first move, and nothing here awaits, so no other request can use up
 * the same limit between a check and the writes.
 */
export function sellToProvider(data: Data, provider: Provider, member: Member, amount: number, expected: number | undefined) {
  const { uid } = member
  const demand = openDemand(data, provider.uid)
  if (!demand)
    throw new Refusal('该服务商暂无收购需求')
  checkPrice(expected, demand.price)
  const points = ticketsLeft(data, member)
  if (points !== undefined && amount * 100 > points)
    throw new Refusal('超出当前会员等级的流量券转出额度')
  if (amount > quota(data, provider, uid).remaining)
    throw new Refusal('超出可卖额度')
  // Infinity stands in for a missing limit. The ?? operator keeps a 0, so a member who has used up
  // the day is still refused.
  if (amount > (leftToday(data, demand, uid) ?? Infinity))
    throw new Refusal('超出今日可出售额度')
  if (amount > demand.amount - demand.bought)
    throw new Refusal(`收购需求剩余数量不足，当前剩余：${demand.amount - demand.bought}`)
  const cents = costOf(amount, demand.price)
  // Publishing a demand doesn't reserve the money, so the provider may have spent it by now.
  if (balanceOf(data, provider.uid, 'credit2') < cents)
    throw new Refusal('服务商账户资金不足，暂时无法完成交易')
  move(data, { account: 'credit1', from: uid, to: provider.uid, cents: amount * 100, remark: '出售给服务商', received: '收购流量券' })
  move(data, { account: 'credit2', from: provider.uid, to: uid, cents, remark: '收购流量券', received: '出售流量券' })
  // The demand's id and the day are what leftToday filters by; without them this sale wouldn't
  // count towards the daily limit.
  data.add(providerTrades, { provider: provider.uid, uid, kind: 'sell', amount, price: demand.price, cents, demand: demand.id, day: dayText(), addtime: now() })
  const bought = demand.bought + amount
  // The check of the remaining amount keeps bought from passing the total. A demand for 1000 with
  // 700 bought closes on a sale of 300 and stays open on one of 200.
  data.change(purchaseDemands, { id: demand.id }, { bought, open: bought < demand.amount })
}

/** Throws if the price has changed since the member confirmed it. Older apps don't send the `expected` price. */
export function checkPrice(expected: number | undefined, price: number) {
  // Converts yuan for one credit into cents for a lot in the same way as checkedPrice, so equal
  // prices match exactly despite binary fractions: 0.055 gives 550, while 0.06 gives 600 and is
  // refused.
  if (expected !== undefined && Math.round(expected * CREDIT_LOT * 100) !== price)
    throw new Refusal('价格已变更，请确认后重试')
}

export const changeProvider = (data: Data, uid: number, changes: Partial<Provider>) => data.change(providers, { uid }, changes)

/*
 * Runs the provider's side of the shop: reading the settings they send, showing the shop's state,
 * opening and closing demands, and listing trades. The checked functions turn raw request values
 * into the units that are stored, cents for a lot and whole credits, and throw a Refusal for
 * anything out of range. The functions that store or show data expect values in those units.
 * Totals come from summing trade rows, whose kind is named from the other member's side.
 */
import { and, desc, eq, sum } from 'drizzle-orm'
import type { ProviderManageData, ProviderOrder, PurchaseDemand } from '../../src/page-provider/provider.dto'
import { CREDIT_LOT } from '../../src/shared/creditLot'
import { centsText } from '../../src/shared/money'
import type { Data } from '../base/database'
import { fullTime, now } from '../base/dates'
import { accountNames, balanceOf } from '../data/accounts'
import { members } from '../data/members'
import type { Demand, Provider } from '../data/providers'
import { findProvider, openDemand, providerApplications, purchaseDemands, providerTrades } from '../data/providers'
import type { Call } from '../routing'
import { Refusal, signedIn } from '../routing'
import { checkAmount, costOf, perCredit, PLATFORM_MULTIPLE } from './providerTrades'

const sellMultiples = { min: 2, max: 5 }
/** cents for a lot */
const MAX_PRICE = 1_000_000
const MAX_CREDIT = 100_000_000
const MAX_ORDERS = 200

/** The shop of the provider who calls. */
export function ownShop(call: Call): Provider {
  const provider = findProvider(call.data, signedIn(call).uid)
  if (!provider)
    throw new Refusal('您还不是服务商', { redirect: '' })
  return provider
}

/** Phones send the price of one credit in yuan. Returns cents for a lot. */
export function checkedPrice(value: unknown): number {
  // With a lot of 100 credits, 0.055 yuan becomes 0.055 * 100 * 100 = 550 cents. Rounding removes
  // the noise of binary fractions, so that later comparisons with the stored price are exact.
  const price = Math.round(Number(value) * CREDIT_LOT * 100)
  // The range is tested in the positive and then negated because NaN fails both comparisons;
  // testing price < 1 || price > MAX_PRICE would let it through.
  if (!(price >= 1 && price <= MAX_PRICE))
    throw new Refusal('请输入正确的价格')
  return price
}

/** A number of credits; an empty field counts as 0. */
export function checkedCredit(value: unknown, max = MAX_CREDIT): number {
  const count = Number(value)
  // isSafeInteger also refuses NaN, infinity and fractions such as 1.5.
  if (!Number.isSafeInteger(count) || count < 0 || count > max)
    throw new Refusal('请输入正确的数量')
  return count
}

/** 0 stands for the platform's own multiple. */
export function checkedMultiple(value: unknown): number {
  const multiple = checkedCredit(value, sellMultiples.max)
  // 0 has to skip this check because it is a valid choice, not a multiple that is too small. So 0
  // and 2 to 5 pass, while 1 is refused.
  if (multiple && multiple < sellMultiples.min)
    throw new Refusal(`交易限额倍数须在 ${sellMultiples.min}-${sellMultiples.max} 之间`)
  return multiple
}

/**
 * A demand for 1000 credits at 550 cents for a lot of 100 shows 0.055 yuan for one credit and a
 * total of 5500 cents, formatted as text.
 */
function demandRecord({ id, amount, bought, price, daily, addtime }: Demand): PurchaseDemand {
  return {
    id,
    purchase_amount: amount,
    price_per_point: perCredit(price),
    total_price: centsText(costOf(amount, price)),
    daily_limit_per_user: daily,
    purchased_amount: bought,
    remaining_amount: amount - bought,
    status_text: '收购中',
    created_at: fullTime(addtime),
  }
}

/** What a provider sees and can change in their own shop. */
export function shopOverview(data: Data, { uid, price, team_only, multiple, ad_entry, opened }: Provider): ProviderManageData {
  // A 'buy' is a purchase by the member, so it counts as sold by the provider, and a 'sell' as
  // purchased. SQL's sum over no rows is null, hence the fallback to 0.
  const total = (kind: 'buy' | 'sell') => data.db.select({ amount: sum(providerTrades.amount).mapWith(Number) }).from(providerTrades).where(and(eq(providerTrades.provider, uid), eq(providerTrades.kind, kind))).get()?.amount ?? 0
  const demand = openDemand(data, uid)
  return {
    title: '服务商管理',
    statistics: { total_sold: total('buy'), total_purchased: total('sell'), frozen_points: (data.find(providerApplications, { uid })?.frozen ?? 0) / 100 },
    activeDemand: demand ? demandRecord(demand) : null,
    uid,
    sell_price: perCredit(price),
    creditname: accountNames.credit1,
    trade_team_only_supported: true,
    trade_team_only: team_only,
    sell_multiple_supported: true,
    platform_sell_multiple: PLATFORM_MULTIPLE,
    sell_multiple_min: sellMultiples.min,
    sell_multiple_max: sellMultiples.max,
    sell_multiple: multiple,
    provider_ad_entry_supported: true,
    provider_ad_entry: ad_entry,
    non_adv_sell_quota: opened,
  }
}

/** Offers to buy credit from members. A provider has one open demand at a time. */
export function publishDemand(data: Data, uid: number, { amount, price, daily }: Pick<Demand, 'amount' | 'price' | 'daily'>) {
  checkAmount(amount)
  // A daily limit of 0 passes both tests and means that there is none. For a demand of 1000 and a
  // lot of 100, 200 is accepted, but 250 and 1100 are refused.
  if (daily % CREDIT_LOT || daily > amount)
    throw new Refusal('单日单用户收购限额必须为100的倍数且不超过收购总量')
  if (openDemand(data, uid))
    throw new Refusal('您有进行中的收购需求，请等待完成后再发布新需求')
  // The money is compared but not set aside. The provider can spend it afterwards, which is why
  // sellToProvider looks at the balance again for each sale.
  if (balanceOf(data, uid, 'credit2') < costOf(amount, price))
    throw new Refusal('您的余额不足以支付全部收购')
  data.add(purchaseDemands, { uid, amount, price, daily, addtime: now() })
}

export function closeDemand(data: Data, uid: number, id: number) {
  // The filter includes the owner and the open state, so a provider can't close someone else's
  // demand, and one that is already filled or closed is refused.
  if (!data.change(purchaseDemands, { id, uid, open: true }, { open: false }))
    throw new Refusal('该收购需求已结束')
}

/** The latest trades of a provider. `kind` says what the other member did. */
export function tradeHistory(data: Data, provider: number, kind: 'buy' | 'sell'): ProviderOrder[] {
  // A left join keeps trades whose member no longer has a row; their name is null and gets
  // replaced by a placeholder below. Sorting by descending id makes the limit keep the newest
  // trades.
  const rows = data.db.select({ trade: providerTrades, name: members.nickname }).from(providerTrades).leftJoin(members, eq(members.uid, providerTrades.uid))
    .where(and(eq(providerTrades.provider, provider), eq(providerTrades.kind, kind))).orderBy(desc(providerTrades.id)).limit(MAX_ORDERS).all()
  // The order number is the day without hyphens followed by the id padded to eight digits, so the
  // one for trade 42 ends in 00000042.
  return rows.map(({ trade: { id, day, amount, price, cents, addtime }, name }) => ({
    order_no: `${day.replaceAll('-', '')}${String(id).padStart(8, '0')}`,
    status_text: '已完成',
    status_class: 'limegreen',
    seller_name: kind === 'sell' ? name ?? '已注销用户' : '',
    buyer_name: kind === 'buy' ? name ?? '已注销用户' : '',
    amount,
    price: String(perCredit(price)),
    total_price: centsText(cents),
    created_at: fullTime(addtime),
  }))
}

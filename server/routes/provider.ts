import type { AllocationData, AllocationTarget, ProviderApplicationData, ProviderManageData, ProviderOrder, ProviderOrders, ProviderTradeData, PurchaseDemand } from '../../src/page-provider/provider.dto'
import type { Demand, Provider } from '../data/providers'
import type { Call, Routes } from '../routing'
import { and, desc, eq, or, sql, sum } from 'drizzle-orm'
import { CREDIT_LOT } from '../../src/shared/creditLot'
import { centsText } from '../../src/shared/money'
import { fullTime, now } from '../base/dates'
import { accountNames, balanceOf } from '../data/accounts'
import { move } from '../money/ledger'
import { orders, orderStates } from '../data/orders'
import { identities } from '../data/identities'
import { findMember, members, whereActive } from '../data/members'
import { findProvider, isProvider, openDemand, providerApplications, purchaseDemands, providerTrades } from '../data/providers'
import { createOrder } from '../money/orders'
import { checkPassport, hasPayPassword } from '../money/payPassword'
import { sellAllowances, changeProvider, checkAmount, checkPrice, costOf, creditOf, deliverCredit, mayTrade, openProvider, partnerOf, perCredit, PLATFORM_MULTIPLE, providerInfo, sell } from '../money/providerTrades'
import { videoSettings } from '../rewards/videos'
import { Refusal, signedIn, success, text, whole } from '../routing'
import { ownPicture } from '../site/uploads'

const creditname = accountNames.credit1
const MULTIPLES = { least: 2, most: 5 }
const HIGHEST_PRICE = 1_000_000
const MOST_CREDIT = 100_000_000
const MOST_AT_ONCE = 10_000
const MOST_ORDERS = 200
const LONGEST_NAME = 50
/** Credit that a provider leaves with the site. */
const DEPOSIT = 100
const PAYMENT_SECONDS = 15 * 60

const isOn = (value: unknown) => text(value) === 'true'

function ownShop(call: Call): Provider {
  const provider = findProvider(call.data, signedIn(call).uid)
  if (!provider)
    throw new Refusal('您还不是服务商', { redirect: '' })
  return provider
}

function tradePage(call: Call, uid: number): ProviderTradeData {
  const { data } = call
  const me = signedIn(call)
  const provider = openProvider(data, uid)
  if (!provider || !mayTrade(data, provider, me.uid))
    throw new Refusal(provider ? '该服务商仅与本团队成员交易' : '该用户不是服务商', { redirect: '' })
  const { daily_count, today_watched, reward_adpids } = videoSettings(call, me.uid)
  const balance = centsText(balanceOf(data, me.uid, 'credit2'))
  return {
    title: '服务商',
    providerInfo: providerInfo(data, provider, me.uid),
    ad_entry: { enabled: provider.ad_entry && daily_count > 0, daily_count, today_watched, reward_adpids },
    creditname,
    buyMinTradeAmount: CREDIT_LOT,
    sellMinTradeAmount: CREDIT_LOT,
    minTradeAmount: CREDIT_LOT,
    ...sellAllowances(data, provider, me),
    myPoints: creditOf(data, me.uid),
    myBalance: balance,
    payments: [
      { id: 'balance', name: '余额支付', icon: 'i-ri-wallet-3-fill', color: 'text-orange', balance },
      { id: 'online', name: '在线支付', icon: 'i-ri-bank-card-fill', color: 'text-blue', balance: '' },
    ],
  }
}

function trade(call: Call) {
  const { data, params } = call
  const me = signedIn(call)
  const provider = partnerOf(data, whole(params.uid), me)
  const amount = Number(params.amount)
  const expected = params.price === undefined ? undefined : Number(params.price)
  if (!Number.isSafeInteger(amount))
    throw new Refusal('请输入正确的数量')
  checkAmount(amount)
  if (isOn(params.sell)) {
    sell(data, provider, me, amount, expected)
    return success('卖出成功')
  }
  if (!isOn(params.buy))
    throw new Refusal('参数错误')
  return buy(call, provider, amount, expected)
}

function buy({ data, member, params }: Call, { uid: provider, price }: Provider, amount: number, expected: number | undefined) {
  const { uid } = signedIn({ member })
  if (!price)
    throw new Refusal('该服务商暂未出售')
  checkPrice(expected, price)
  if (creditOf(data, provider) < amount)
    throw new Refusal('服务商库存不足')
  const cents = costOf(amount, price)
  if (text(params.payment) === 'balance') {
    move(data, { account: 'credit2', from: uid, cents, remark: `购买${creditname}` })
    deliverCredit(data, { provider, uid, amount, cents })
    return success('购买成功')
  }
  const { tid } = createOrder(data, { uid, kind: 'providercredit', goods: { provider, amount }, title: `购买${amount}${creditname}`, cents, expires: now() + PAYMENT_SECONDS })
  data.change(orders, { tid }, { redirect: `provider/detail?uid=${provider}&tid=${tid}` })
  return success({ tid })
}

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

function shop({ data }: Call, { uid, price, team_only, multiple, ad_entry, opened }: Provider): ProviderManageData {
  const total = (kind: 'buy' | 'sell') => data.db.select({ amount: sum(providerTrades.amount).mapWith(Number) }).from(providerTrades).where(and(eq(providerTrades.provider, uid), eq(providerTrades.kind, kind))).get()?.amount ?? 0
  const demand = openDemand(data, uid)
  return {
    title: '服务商管理',
    statistics: { total_sold: total('buy'), total_purchased: total('sell'), frozen_points: (data.find(providerApplications, { uid })?.frozen ?? 0) / 100 },
    activeDemand: demand ? demandRecord(demand) : null,
    uid,
    sell_price: perCredit(price),
    creditname,
    trade_team_only_supported: true,
    trade_team_only: team_only,
    sell_multiple_supported: true,
    platform_sell_multiple: PLATFORM_MULTIPLE,
    sell_multiple_min: MULTIPLES.least,
    sell_multiple_max: MULTIPLES.most,
    sell_multiple: multiple,
    provider_ad_entry_supported: true,
    provider_ad_entry: ad_entry,
    non_adv_sell_quota: opened,
  }
}

/** Cents for a lot, of what phones send for one credit. */
function priceOf(value: unknown): number {
  const price = Math.round(Number(value) * CREDIT_LOT * 100)
  if (!(price >= 1 && price <= HIGHEST_PRICE))
    throw new Refusal('请输入正确的价格')
  return price
}

/** A count of credit, 0 when it is left open. */
function countOf(value: unknown, most = MOST_CREDIT): number {
  const count = Number(value)
  if (!Number.isSafeInteger(count) || count < 0 || count > most)
    throw new Refusal('请输入正确的数量')
  return count
}

/** What a provider does with the shop, each by the flag that asks for it. */
const changes: Record<string, (call: Call, shop: Provider) => unknown> = {
  saveprice({ data, params }, { uid }) {
    changeProvider(data, uid, { price: priceOf(params.sell_price) })
    return success('售价设置成功')
  },
  publish({ data, params }, { uid }) {
    const amount = countOf(params.purchase_amount)
    const price = priceOf(params.price_per_point)
    const daily = countOf(params.daily_limit_per_user)
    checkAmount(amount)
    if (daily % CREDIT_LOT || daily > amount)
      throw new Refusal('单日单用户收购限额必须为100的倍数且不超过收购总量')
    if (openDemand(data, uid))
      throw new Refusal('您有进行中的收购需求，请等待完成后再发布新需求')
    if (balanceOf(data, uid, 'credit2') < costOf(amount, price))
      throw new Refusal('您的余额不足以支付全部收购')
    data.add(purchaseDemands, { uid, amount, price, daily, addtime: now() })
    return success('发布成功')
  },
  close({ data, params }, { uid }) {
    if (!data.change(purchaseDemands, { id: whole(params.demand_id), uid, open: true }, { open: false }))
      throw new Refusal('该收购需求已结束')
    return success('需求已结束')
  },
  savetradevisible({ data, params }, { uid }) {
    const team_only = whole(params.team_only) === 1
    changeProvider(data, uid, { team_only })
    return success(team_only ? '已开启仅本团队可交易' : '已关闭仅本团队可交易')
  },
  savetradeadentry({ data, params }, { uid }) {
    const ad_entry = whole(params.ad_entry) === 1
    changeProvider(data, uid, { ad_entry })
    return success(ad_entry ? '已开启广告入口' : '已关闭广告入口')
  },
  savesellmultiple({ data, params }, { uid }) {
    const multiple = countOf(params.sell_multiple, MULTIPLES.most)
    if (multiple && multiple < MULTIPLES.least)
      throw new Refusal(`交易限额倍数须在 ${MULTIPLES.least}-${MULTIPLES.most} 之间`)
    changeProvider(data, uid, { multiple })
    return success('交易限额已保存', { sell_multiple: multiple })
  },
  savenonadvquota({ data, params }, { uid }) {
    const opened = countOf(params.non_adv_quota)
    changeProvider(data, uid, { opened })
    return success('非广告主额度已保存', { non_adv_quota: opened })
  },
}

function ordersOf({ data }: Call, provider: number, kind: 'buy' | 'sell'): ProviderOrder[] {
  const rows = data.db.select({ trade: providerTrades, name: members.nickname }).from(providerTrades).leftJoin(members, eq(members.uid, providerTrades.uid))
    .where(and(eq(providerTrades.provider, provider), eq(providerTrades.kind, kind))).orderBy(desc(providerTrades.id)).limit(MOST_ORDERS).all()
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

function application({ data }: Call, uid: number): ProviderApplicationData {
  const applied = data.find(providerApplications, { uid })
  const status = isProvider(data, uid) ? 'approved' : applied?.status ?? ''
  return {
    title: '服务商申请',
    userinfo: { realname: data.find(identities, { uid, status: 1 })?.name ?? '' },
    applyinfo: { id: status ? uid : 0, status, reject_reason: applied?.reason ?? '' },
    serverPoints: DEPOSIT,
  }
}

function apply(call: Call, uid: number) {
  const { data, params } = call
  const { status } = application(call, uid).applyinfo
  if (status === 'pending' || status === 'approved')
    throw new Refusal(status === 'pending' ? '您的申请正在审核中' : '您已是服务商')
  const [realname, company] = [text(params.realname), text(params.company_name)]
  const type = whole(params.apply_type)
  if (!realname || realname.length > LONGEST_NAME)
    throw new Refusal('请输入真实姓名')
  if (type === 2 && (!company || company.length > LONGEST_NAME))
    throw new Refusal('请输入公司名称')
  const papers = type === 2
    ? { company, business_license: ownPicture(call, params.business_license) }
    : { id_card_front: ownPicture(call, params.id_card_front), id_card_back: ownPicture(call, params.id_card_back) }
  const frozen = DEPOSIT * 100
  move(data, { account: 'credit1', from: uid, cents: frozen, remark: '服务商申请冻结' })
  data.remove(providerApplications, { uid })
  data.add(providerApplications, { uid, type: type === 2 ? 2 : 1, realname, ...papers, frozen, addtime: now() })
  return success('申请已提交，请等待审核')
}

function recipient({ data }: Call, me: number, where: ReturnType<typeof eq>) {
  const member = data.db.select().from(members).where(and(where, whereActive)).get()
  if (!member || !isProvider(data, member.uid))
    throw new Refusal('未找到该服务商')
  if (member.uid === me)
    throw new Refusal('不能调拨给自己')
  return member
}

export const routes: Routes = {
  'provider/detail': call => call.method === 'GET' ? tradePage(call, whole(call.params.uid)) : trade(call),

  'provider/checkpay'({ data, member, params }) {
    const { uid } = signedIn({ member })
    const order = data.find(orders, { tid: text(params.tid), uid, kind: 'providercredit' })
    if (order?.status !== orderStates.paid)
      throw new Refusal(order ? '该订单尚未支付' : '订单不存在')
    return success('购买成功！')
  },

  'provider/transactions'(call) {
    const own = ownShop(call)
    if (call.method === 'GET')
      return shop(call, own)
    const action = Object.keys(changes).find(name => isOn(call.params[name]))
    if (!action)
      throw new Refusal('参数错误')
    return changes[action]!(call, own)
  },

  'provider/orders'(call): ProviderOrders {
    const { uid } = ownShop(call)
    return { title: '交易订单', purchaseList: ordersOf(call, uid, 'sell'), sellList: ordersOf(call, uid, 'buy') }
  },

  'provider/apply'(call) {
    const { uid } = signedIn(call)
    return call.method === 'GET' ? application(call, uid) : apply(call, uid)
  },

  'provider/allocateLookup'(call): unknown {
    const { uid: me } = ownShop(call)
    const target = text(call.params.target)
    const { uid, avatar, nickname, mobile, userid } = recipient(call, me, or(eq(members.mobile, target), sql`lower(${members.userid}) = ${target.toLowerCase()}`)!)
    return success({ uid, avatar, nickname, mobile_masked: mobile.replace(/^(\d{3})\d+(\d{4})$/, '$1****$2'), userid } satisfies AllocationTarget)
  },

  async 'provider/allocate'(call) {
    const { data, params } = call
    const me = signedIn(call)
    const { uid } = ownShop(call)
    if (call.method === 'GET')
      return { title: `${creditname}调拨`, creditname, myPoints: creditOf(data, uid), maxPerTx: MOST_AT_ONCE, hasPayPassword: hasPayPassword(data, me) } satisfies AllocationData
    await checkPassport(call, params.passport)
    return data.whenFree(() => {
      const amount = countOf(params.amount, MOST_AT_ONCE)
      if (!amount)
        throw new Refusal('请输入有效的调拨数量')
      const target = recipient(call, ownShop(call).uid, eq(members.uid, whole(params.target_uid)))
      move(data, { account: 'credit1', from: uid, to: target.uid, cents: amount * 100, remark: `调拨给${target.nickname}`, received: `${findMember(data, uid)?.nickname}调拨` })
      return success('调拨成功')
    })
  },
}

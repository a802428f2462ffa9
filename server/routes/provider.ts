/*
 * Lets members buy credit from a provider or sell it to one. A GET shows the trade page, other
 * methods trade, and provider/checkpay tells whether an online order was paid. Selling and buying
 * from the balance are settled within the request. Online payment just creates an order, whose tid
 * the app then uses to ask for the state.
 */
import type { ProviderTradeData } from '../../src/page-provider/provider.dto'
import { CREDIT_LOT } from '../../src/shared/creditLot'
import { centsText } from '../../src/shared/money'
import { accountNames, balanceOf } from '../data/accounts'
import { orders, orderStates } from '../data/orders'
import { buyFromBalance, orderCredit } from '../money/providerPurchases'
import { checkAmount, creditOf, mayTrade, openProvider, partnerOf, providerInfo, sellToProvider, sellAllowances } from '../money/providerTrades'
import { videoSettings } from '../rewards/videos'
import type { Call, Routes } from '../routing'
import { Refusal, signedIn, success, text, whole } from '../routing'

function tradePage(call: Call): ProviderTradeData {
  const { data, params } = call
  const me = signedIn(call)
  const provider = openProvider(data, whole(params.uid))
  // A provider who exists but doesn't trade with this member gets a different message from a
  // member who is no provider.
  if (!provider || !mayTrade(data, provider, me.uid))
    throw new Refusal(provider ? '该服务商仅与本团队成员交易' : '该用户不是服务商', { redirect: '' })
  // The entry for ads needs both the provider's own switch and a daily_count above zero.
  const { daily_count, today_watched, reward_adpids } = videoSettings(call, me.uid)
  const balance = centsText(balanceOf(data, me.uid, 'credit2'))
  return {
    title: '服务商',
    providerInfo: providerInfo(data, provider, me.uid),
    ad_entry: { enabled: provider.ad_entry && daily_count > 0, daily_count, today_watched, reward_adpids },
    creditname: accountNames.credit1,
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
  // The price the member saw, if the app sent one. Without it expected stays undefined and goes on
  // like that, which is not the same as a price of 0.
  const expected = params.price === undefined ? undefined : Number(params.price)
  // Turns away fractions, text that isn't a number and values too large to be exact: 1.5 and "abc"
  // both stop here. An empty string becomes 0 and is left to checkAmount.
  if (!Number.isSafeInteger(amount))
    throw new Refusal('请输入正确的数量')
  checkAmount(amount)
  // Selling is looked at first, so a request with both sell and buy set to "true" sells.
  if (text(params.sell) === 'true') {
    sellToProvider(data, provider, me, amount, expected)
    return success('卖出成功')
  }
  if (text(params.buy) !== 'true')
    throw new Refusal('参数错误')
  if (text(params.payment) !== 'balance')
    return success({ tid: orderCredit(data, me.uid, provider, { amount, expected }) })
  buyFromBalance(data, me.uid, provider, { amount, expected })
  return success('购买成功')
}

/** Members trade credit with a provider. */
export const routes: Routes = {
  'provider/detail': call => call.method === 'GET' ? tradePage(call) : trade(call),

  'provider/checkpay'({ data, member, params }) {
    const { uid } = signedIn({ member })
    // The search includes the caller's uid and the kind, so the tid of somebody else's order or of
    // another kind of purchase counts as not found.
    const order = data.find(orders, { tid: text(params.tid), uid, kind: 'providercredit' })
    if (order?.status !== orderStates.paid)
      throw new Refusal(order ? '该订单尚未支付' : '订单不存在')
    return success('购买成功！')
  },
}

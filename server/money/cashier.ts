/*
 * Gathers what the cashier's page shows before an order is paid. payableOrder finds the order and
 * checks that the member may pay it; cashierPage then combines the order with the payer's balances
 * and the available ways to pay. Amounts are kept in cents and turned into yuan only for the
 * reply. The payer may be somebody other than the buyer, and then the balances are the payer's
 * while `proxy` names the buyer.
 */
import type { CashierData, PayLog, ThirdPayment } from '../../src/page-credit/pay/pay.dto'
import { STORED_ORIGIN, staticUrl } from '../base/addresses'
import { accountNames, balanceOf } from '../data/accounts'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import type { Order } from '../data/orders'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { kindOf } from './orderKinds'
import { combinedPart, findOrder, priceIn } from './orders'
import { Payments } from './payments'
import { hasPayPassword } from './payPassword'

/**
 * For example, 1234 cents become 12.34. The result is for display; calculations stay in whole
 * cents.
 */
const yuan = (cents: number) => cents / 100

/** The order that a call names, if the member may pay it: an own one, or one that friends can pay. */
export function payableOrder({ data, params }: Call, member: Member): Order {
  const order = findOrder(data, text(params.tid))
  // Somebody else's order that friends can't pay is refused just like a missing one.
  if (!order || (order.uid !== member.uid && !kindOf(order).byFriend))
    throw new Refusal('订单不存在', { redirect: '' })
  return order
}

function payLog(order: Order): PayLog {
  const { tid, title, cover, summary, kind, redirect, expires } = order
  // An order priced in flow tickets shows 0 as its money amounts, and its price appears in
  // `credit1LevelUp` instead.
  const isMoney = order.account !== 'credit1'
  // `expires` is in seconds and Date wants milliseconds, hence the factor 1000. Without an expiry
  // the text says that the order stays valid.
  return {
    tid,
    amount: isMoney ? yuan(order.cents) : 0,
    actual: isMoney ? yuan(order.price) : 0,
    credit1LevelUp: yuan(priceIn(order, 'credit1')),
    setting: {
      title,
      cover,
      summary,
      type: kindOf(order).type ?? kind,
      redirect,
      expire: expires,
      expiredate: expires ? new Date(expires * 1000).toLocaleString('zh-CN', { hour12: false }) : '长期',
    },
  }
}

/** WeChat Pay goes through the app on the phone, the others through web pages, so that both ways can be tried. */
function cashChannels({ use }: Call, order: Order) {
  // Cash can only pay orders that are priced in balance, and only while Payments offers a channel.
  // Otherwise WeChat Pay, Alipay and the bank card are all switched off together.
  const isOn = order.account === 'credit2' && use(Payments).channels.length > 0
  const card: ThirdPayment = {
    nid: 'bankcard',
    name: '银行卡支付',
    desc: '支持储蓄卡和信用卡',
    icon: staticUrl('bankcard.svg'),
    url: `${STORED_ORIGIN}/app/m/velmora/unipay?i=1&r=bankcard`,
    status: 1,
  }
  return { wxpay: isOn ? 1 : 0, alipay: isOn ? 2 : 0, thirdPayments: isOn ? [card] : [] }
}

/** What the cashier's page shows of an order and of the accounts that can pay it. */
export function cashierPage(call: Call, order: Order, member: Member): CashierData {
  const { data } = call
  const isOthers = order.uid !== member.uid
  const { wxpay, alipay, thirdPayments } = cashChannels(call, order)
  // Points and cash can be combined only for one's own order. With 3000 cents and a part of 1000,
  // the page shows 10 yuan in points and 20 in cash; a part of 0 makes the order not eligible.
  const part = isOthers ? 0 : combinedPart(data, order)
  return {
    title: '收银台',
    payPassword: hasPayPassword(data, member),
    payments: { balance: priceIn(order, 'credit2') > 0, network_points: priceIn(order, 'network_points') > 0, wxpay, alipay },
    pointsOnly: order.account === 'network_points',
    balance: yuan(balanceOf(data, member.uid, 'credit2')),
    credit1: yuan(balanceOf(data, member.uid, 'credit1')),
    creditname: accountNames.credit1,
    networkPoints: yuan(balanceOf(data, member.uid, 'network_points')),
    networkPointsName: accountNames.network_points,
    paylog: payLog(order),
    discountamout: yuan(order.price - order.cents),
    cashfeeRate: 0,
    thirdPayments,
    proxy: {
      is_proxy: isOthers,
      beneficiary_uid: order.uid,
      beneficiary_nickname: findMember(data, order.uid)?.nickname ?? '',
      order_title: order.title,
    },
    combined: { eligible: part > 0, orig_amount: yuan(order.cents), netpoints: yuan(part), cash: yuan(order.cents - part) },
    iosProductPaymentPolicy: { purchaseBlocked: false, message: '', webPurchaseUrl: '' },
  }
}

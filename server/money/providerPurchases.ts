import type { Data } from '../base/database'
import { now } from '../base/dates'
import { accountNames } from '../data/accounts'
import { orders } from '../data/orders'
import type { Provider } from '../data/providers'
import { Refusal } from '../routing'
import { move } from './ledger'
import { createOrder } from './orders'
import { checkPrice, costOf, creditOf, deliverCredit } from './providerTrades'

const PAYMENT_SECONDS = 15 * 60

interface Purchase {
  /** in whole credits */
  amount: number
  /** the price that the member agreed to, in yuan for one credit */
  expected: number | undefined
}

/** Returns the price in cents; throws unless the provider can deliver at the agreed price. */
function checkPurchase(data: Data, { uid, price }: Provider, { amount, expected }: Purchase): number {
  if (!price)
    throw new Refusal('该服务商暂未出售')
  checkPrice(expected, price)
  if (creditOf(data, uid) < amount)
    throw new Refusal('服务商库存不足')
  return costOf(amount, price)
}

/** Pays from the member's balance and delivers the credit immediately. */
export function buyFromBalance(data: Data, uid: number, provider: Provider, purchase: Purchase) {
  const cents = checkPurchase(data, provider, purchase)
  move(data, { account: 'credit2', from: uid, cents, remark: `购买${accountNames.credit1}` })
  deliverCredit(data, { provider: provider.uid, uid, amount: purchase.amount, cents })
}

/** Creates an order that the member pays at the cashier. Returns its number. */
export function orderCredit(data: Data, uid: number, provider: Provider, purchase: Purchase): string {
  const cents = checkPurchase(data, provider, purchase)
  const { amount } = purchase
  const { tid } = createOrder(data, { uid, kind: 'providercredit', goods: { provider: provider.uid, amount }, title: `购买${amount}${accountNames.credit1}`, cents, expires: now() + PAYMENT_SECONDS })
  data.change(orders, { tid }, { redirect: `provider/detail?uid=${provider.uid}&tid=${tid}` })
  return tid
}

import { randomInt } from 'node:crypto'
import { staticUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { dayText, now } from '../base/dates'
import { codeOf } from '../base/errors'
import type { Server } from '../base/services'
import type { Account } from '../data/accounts'
import { balanceOf } from '../data/accounts'
import { activeMember } from '../data/members'
import type { Order } from '../data/orders'
import { orders, orderStates, takenFor } from '../data/orders'
import { checkMayPay } from '../members/teenagerMode'
import { Refusal } from '../routing'
import { payCommissions } from './commissions'
import { move } from './ledger'
import type { GoodsOf, KindName } from './orderKinds'
import { kindOf } from './orderKinds'
import { Payments } from './payments'
import { notifyPayment } from './walletNotices'

/*
 * Orders and their payment. A route that sells something creates an order and replies with its id, with which the app
 * opens the cashier (see src/utils/money/cashier.ts):
 *
 *   const { tid } = createOrder(data, { uid, kind: 'recharge', goods: null, title: '余额充值', cents: 5000 })
 *   return success({ tid })
 *
 * The rest happens here: an order is paid only once, even if requests or payments arrive twice or late, and its kind in
 * orderKinds.ts delivers the goods in the same transaction.
 */

type Given<Name extends KindName> = Pick<Order, 'uid' | 'title' | 'cents'>
  & Partial<Pick<Order, 'summary' | 'cover' | 'redirect' | 'account' | 'price' | 'points' | 'expires'>>
  & { kind: Name, goods: GoodsOf<Name> }

/** An order number: the date for readability, followed by random digits so that it can't be guessed. */
export const newTid = () => dayText(now()).replaceAll('-', '') + String(randomInt(1e12)).padStart(12, '0')

export function createOrder<Name extends KindName>(data: Data, given: Given<Name>): Order {
  if (!Number.isSafeInteger(given.cents) || given.cents <= 0)
    throw new Refusal('金额无效')
  checkMayPay(data, given.uid)
  return data.add(orders, { price: given.cents, cover: staticUrl('logo.svg'), ...given, tid: newTid(), addtime: now() })
}

export const findOrder = (data: Data, tid: string) => data.find(orders, { tid })

/** The price of an order in an account; 0 if it can't be paid from there. */
export function priceIn(order: Order, account: Account): number {
  const { onlyCash, byLuckyBag } = kindOf(order)
  if (order.account === account)
    return onlyCash ? 0 : order.cents
  if (account === 'credit1')
    return order.points
  return account === 'network_points' && byLuckyBag && order.account === 'credit2' ? order.cents : 0
}

/** How much of the price can be paid with lucky-bag points: up to half, as far as the balance allows. */
export function combinedPart(data: Data, order: Order): number {
  return kindOf(order).combined ? Math.min(balanceOf(data, order.uid, 'network_points'), Math.floor(order.cents / 2)) : 0
}

/** The part of the price that the buyer has chosen to pay with lucky-bag points; 0 for a friend who pays for them. */
export const agreedPart = (order: Order, payer: number) => payer === order.uid ? order.combined : 0

/** Whether an unpaid order is past its time limit. */
export const isExpired = ({ status, expires }: Pick<Order, 'status' | 'expires'>) => status === orderStates.unpaid && expires > 0 && expires < now()

/** Throws when an order can't be paid any more. */
export function checkPayable(data: Data, order: Order) {
  const { status, uid, goods } = order
  if (status === orderStates.paid)
    throw new Refusal('该订单已支付', { redirect: '' })
  if (status === orderStates.cancelled)
    throw new Refusal('该订单已取消', { redirect: '' })
  if (isExpired(order))
    throw new Refusal('该订单已失效', { redirect: '' })
  // Accounts may have been banned or closed since the order.
  const receiver = kindOf(order).receiver?.(goods)
  if (!activeMember(data, uid) || (receiver && !activeMember(data, receiver)))
    throw new Refusal('对方账号已停用，订单无法支付', { redirect: '' })
}

export function payFromAccount(data: Data, order: Order, payer: number, account: Account) {
  data.transaction(() => {
    const present = findOrder(data, order.tid) ?? order
    // The phone repeats the request when the reply to the first one got lost.
    if (present.status === orderStates.paid && present.payer === payer)
      return
    checkPayable(data, present)
    const cents = priceIn(present, account)
    if (!cents)
      throw new Refusal('暂不支持此支付方式')
    move(data, { account, from: payer, cents, remark: present.title, tid: present.tid })
    settle(data, present, payer, account)
  })
}

/**
 * Requests a payment of the price, less the part paid in points, from a payment provider. Returns the text that the
 * phone's payment app needs.
 */
export function askForCash({ data, use }: Server, order: Order, payer: number, channel: string): string {
  checkMayPay(data, payer)
  const { tid, title } = order
  const cents = order.cents - agreedPart(order, payer)
  return use(Payments).order({ channel, title, cents, onPaid: () => receiveCash(data, tid, payer, cents, channel) })
}

/**
 * Handles money that a payment provider has received. If it can't pay the order any more, it is credited to the payer's
 * balance. Must not be called within a transaction, since it starts its own.
 */
export function receiveCash(data: Data, tid: string, payer: number, cents: number, channel: string) {
  try {
    data.transaction(() => {
      const order = findOrder(data, tid)
      if (!order || order.cents !== cents + agreedPart(order, payer))
        throw new Refusal('金额与订单不符')
      checkPayable(data, order)
      const points = order.cents - cents
      if (points)
        move(data, { account: 'network_points', from: payer, cents: points, remark: order.title, tid })
      settle(data, order, payer, channel, points)
    })
  }
  catch (error) {
    if (codeOf(error) === 'SQLITE_BUSY')
      throw error
    if (!(error instanceof Refusal))
      console.error(`The payment of order ${tid} failed and is credited to the balance`, error)
    move(data, { account: 'credit2', to: payer, cents, remark: '订单未能完成，款项退回余额', tid })
  }
}

function settle(data: Data, order: Order, payer: number, channel: string, combined = 0) {
  const { tid, uid, redirect } = order
  const payment = { status: orderStates.paid, paid: now(), payer, channel, combined }
  data.change(orders, { tid }, payment)
  const paid = { ...order, ...payment }
  const { deliver, paysCommission } = kindOf(order)
  deliver(data, paid, order.goods)
  if (paysCommission)
    payCommissions(data, paid)
  const { account, cents } = takenFor(paid)
  // Wallet notices show amounts in yuan only.
  if (account === 'credit2')
    notifyPayment(data, payer, { ...order, cents })
  for (const member of new Set([payer, uid]))
    data.push(member, { type: 'payresult', tid, redirect: member === uid ? redirect : 'back' })
}

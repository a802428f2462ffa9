/*
 * Combines VIP orders of members 1 and 2, which leave the status to the table, with the
 * distributor sales as paid orders.
 */
import { staticUrl } from '../../base/addresses'
import { now } from '../../base/dates'
import { seed } from '../../base/seed'
import { TICKETS_FOR_YUAN } from '../accounts'
import { orders, orderStates } from '../orders'
import { sampleSales } from './distributorSales'

/**
 * The uid ends the tid and keeps it unique. A sale counts as paid at its creation by its buyer, at
 * full price; `earned` is taken out because it belongs to the sale, not the order.
 */
const sampleOrders = () => [...[1, 2].map(uid => ({
  tid: `2026010108000000000${uid}`,
  uid,
  kind: 'upgradevip',
  title: 'VIP会员 12个月',
  summary: '加好友、建群不设上限，全站免广告',
  cover: staticUrl('logo.svg'),
  cents: 19_800,
  price: 26_800,
  points: 19_800 * TICKETS_FOR_YUAN,
  goods: { groupid: 2 },
  addtime: now(),
})), ...sampleSales().map(({ earned: _, ...sale }) => ({ ...sale, price: sale.cents, cover: staticUrl('logo.svg'), status: orderStates.paid, paid: sale.addtime, payer: sale.uid, channel: sale.account }))]

export const seeds = [
  seed(orders, sampleOrders),
]

/*
 * Lets members cancel and delete their own orders; another member's order is refused just like a
 * missing one.
 */
import type { Data } from '../base/database'
import type { Order } from '../data/orders'
import { orders, orderStates } from '../data/orders'
import { Refusal } from '../routing'
import { isExpired } from './orders'

function ownOrder(data: Data, uid: number, tid: string): Order {
  const order = data.find(orders, { tid, uid })
  if (!order)
    throw new Refusal('订单不存在')
  return order
}

/** Throws unless the order is unpaid. */
export function cancelOrder(data: Data, uid: number, tid: string) {
  ownOrder(data, uid, tid)
  // Matching on the status refuses paid and cancelled orders, while an expired one still counts as
  // unpaid.
  if (!data.change(orders, { tid, status: orderStates.unpaid }, { status: orderStates.cancelled }))
    throw new Refusal('该订单不能取消')
}

/** Throws unless the order is cancelled or expired. */
export function deleteOrder(data: Data, uid: number, tid: string) {
  const order = ownOrder(data, uid, tid)
  // Expiry is never stored as a status, so it is computed here; an unpaid order with `expires` 0
  // must be cancelled first.
  if (order.status !== orderStates.cancelled && !isExpired(order))
    throw new Refusal('该订单不能删除')
  data.remove(orders, { tid })
}

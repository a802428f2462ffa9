/*
 * Lists the member's own orders page by page and lets them cancel or delete one. All changes go
 * through the uid of the signed-in member.
 */
import { desc, eq } from 'drizzle-orm'
import type { ListedOrder, OrderList } from '../../../src/page-credit/order/creditOrder.dto'
import { fullTime } from '../../base/dates'
import { amountText } from '../../data/accounts'
import { orders, orderStates } from '../../data/orders'
import type { Order } from '../../data/orders'
import { isExpired } from '../../money/orders'
import { cancelOrder, deleteOrder } from '../../money/ownOrders'
import { paged } from '../../paging'
import type { Routes } from '../../routing'
import { signedIn, success, text } from '../../routing'

const PAGE_SIZE = 15
const states = ['待支付', '已支付', '已取消']

function orderRow(order: Order): ListedOrder {
  const { tid, title, cover, cents, addtime, redirect, account } = order
  const isLate = isExpired(order)
  // An expired order is shown as cancelled whatever its stored status says. The url below depends
  // on this value, so a late order loses its payment link.
  const status = isLate ? orderStates.cancelled : order.status
  // 'back' and 'home' are instructions for the app and not pages of goods, so they are not passed
  // on as links.
  const goods = redirect === 'back' || redirect === 'home' ? '' : redirect
  return {
    tid,
    status,
    state: isLate ? '已失效' : states[status] ?? '',
    datetime: fullTime(addtime),
    amount: amountText(account, cents),
    url: status === orderStates.unpaid ? `credit/pay?tid=${tid}` : goods,
    setting: { title, covor: '', avatar: '', cover },
  }
}

export const routes: Routes = {
  'credit/orders'(call): OrderList | ReturnType<typeof success> {
    const { uid } = signedIn(call)
    const { tid, cancelorder } = call.params
    if (call.method === 'POST' && text(cancelorder)) {
      cancelOrder(call.data, uid, text(tid))
      return success('订单已取消')
    }
    if (call.method === 'POST') {
      deleteOrder(call.data, uid, text(tid))
      return success('订单已删除')
    }
    // The tid settles the order of rows with the same addtime, which keeps the pages from
    // overlapping.
    const own = call.data.db.select().from(orders).where(eq(orders.uid, uid)).orderBy(desc(orders.addtime), desc(orders.tid))
    return { title: '我的订单', list: paged(call, own, PAGE_SIZE).list.map(orderRow) }
  },
}

import type { ListedOrder, OrderList } from '../../../src/page-credit/order/creditOrder.dto'
import type { Order } from '../../data/orders'
import type { Call, Routes } from '../../routing'
import { desc, eq } from 'drizzle-orm'
import { fullTime } from '../../base/dates'
import { amountText } from '../../data/accounts'
import { orders, orderStates } from '../../data/orders'
import { isExpired } from '../../money/orders'
import { paged } from '../../paging'
import { Refusal, signedIn, success, text } from '../../routing'

const PAGE_SIZE = 15
const states = ['待支付', '已支付', '已取消']

function listed(order: Order): ListedOrder {
  const { tid, title, cover, cents, addtime, redirect, account } = order
  const isLate = isExpired(order)
  const status = isLate ? orderStates.cancelled : order.status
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

function changeOrder({ data, params }: Call, uid: number) {
  const tid = text(params.tid)
  const order = data.find(orders, { tid, uid })
  if (!order)
    throw new Refusal('订单不存在')
  if (text(params.cancelorder)) {
    if (!data.change(orders, { tid, status: orderStates.unpaid }, { status: orderStates.cancelled }))
      throw new Refusal('该订单不能取消')
    return success('订单已取消')
  }
  if (order.status !== orderStates.cancelled && !isExpired(order))
    throw new Refusal('该订单不能删除')
  data.remove(orders, { tid })
  return success('订单已删除')
}

export const routes: Routes = {
  'credit/orders'(call): OrderList | ReturnType<typeof success> {
    const { uid } = signedIn(call)
    if (call.method === 'POST')
      return changeOrder(call, uid)
    const own = call.data.db.select().from(orders).where(eq(orders.uid, uid)).orderBy(desc(orders.addtime), desc(orders.tid))
    return { title: '我的订单', list: paged(call, own, PAGE_SIZE).list.map(listed) }
  },
}

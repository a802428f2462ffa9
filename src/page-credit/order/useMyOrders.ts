/*
 * Lists the member's orders and lets them open, cancel or delete one. `change` is the shared path
 * of the last two: it asks, posts and reports, and its result decides whether the row is altered
 * in place. The list is refreshed whenever the page is shown.
 */
import { useTitledList } from '@/composables/useTitledList'
import { core } from '@/core'
import { onShow } from '@/platform/pages'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { CashierData } from '../pay/pay.dto'
import type { ListedOrder, OrderList } from './creditOrder.dto'

export const isUnpaid = ({ status }: ListedOrder) => status === 0
export const isCancelled = ({ status }: ListedOrder) => status === 2

export function useMyOrders() {
  const { title, list } = useTitledList({
    title: '我的订单',
    fetch: page => core.get<OrderList>('credit/orders', { page }),
    // `tid` doubles as the row's `id`, which lets `deleteOrder` pass a `tid` to `list.remove`.
    rows: ({ list }) => list.map(order => ({ ...order, id: order.tid })),
    ends: () => true,
  })

  // An order may have been paid on a page opened from here.
  onShow(list.refresh)

  async function openOrder(order: ListedOrder) {
    if (!order.url)
      return
    // The extra request is made only for unpaid orders where iOS payment is disabled. If its
    // policy blocks the purchase, the guard gets the message and web address, and the order isn't
    // opened; otherwise the route is followed as usual.
    if (isUnpaid(order) && core.isIosAppProductPaymentDisabled()) {
      const reply = await core.get<Partial<CashierData>>('credit/defray', { tid: order.tid })
      const policy = reply.iosProductPaymentPolicy
      if (policy?.purchaseBlocked) {
        core.guardIosProductPayment({ message: policy.message, webUrl: policy.webPurchaseUrl })
        return
      }
    }
    core.navito(order.url)
  }

  /** Asks the member first. True when the server has made the change. */
  async function change(tid: string, action: 'cancelorder' | 'deleteorder', question: string, title: string): Promise<boolean> {
    // Declining returns false just as a refusal does, so callers leave the row alone in both
    // cases.
    if (!await core.confirm(question, title))
      return false
    const reply = await changeOrReload(core.post<unknown>('credit/orders', { tid, [action]: 'true' }, { mask: true }), list.reload)
    if (!core.isSuccess(reply))
      core.report(reply)
    return core.isSuccess(reply)
  }

  async function cancelOrder({ tid }: ListedOrder) {
    if (!await change(tid, 'cancelorder', '取消订单后可能无法享受此优惠价格，是否确定要取消？', '取消订单'))
      return
    // Looked up again after the wait, since the list may have changed meanwhile. If the order is
    // gone, nothing is updated.
    const order = list.rows.value.find(order => order.tid === tid)
    if (order)
      list.update({ ...order, status: 2, state: '已取消' })
  }

  async function deleteOrder({ tid }: ListedOrder) {
    if (await change(tid, 'deleteorder', '删除后将无法恢复该订单记录，是否继续？', '删除订单'))
      list.remove(tid)
  }

  return { title, list, openOrder, cancelOrder, deleteOrder }
}

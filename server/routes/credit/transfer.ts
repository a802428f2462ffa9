/*
 * Shows the transfer page for a receiver on GET, and otherwise creates an order for the transfer
 * and returns its number for payment.
 */
import { orderTransfer, receiverOf, transferPage } from '../../money/transferOrders'
import type { Routes } from '../../routing'
import { signedIn, success } from '../../routing'

export const routes: Routes = {
  'credit/transfer'(call) {
    const me = signedIn(call)
    const receiver = receiverOf(call, me)
    if (call.method === 'GET')
      return transferPage(call, me, receiver)
    return success({ message: '即将进入支付...', tid: orderTransfer(call, me, receiver) }, { redirect: '' })
  },
}

/*
 * Shows the cashier page for an order and lets the phone ask whether that order has been paid.
 */
import type { CashierData } from '../../../src/page-credit/pay/pay.dto'
import { orderStates } from '../../data/orders'
import { payableOrder, cashierPage } from '../../money/cashier'
import { checkPayable } from '../../money/orders'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success } from '../../routing'

export const routes: Routes = {
  'credit/defray'(call): CashierData {
    const member = signedIn(call)
    const order = payableOrder(call, member)
    checkPayable(call.data, order)
    return cashierPage(call, order, member)
  },

  'credit/payquery'(call) {
    // There is no checkPayable here, unlike above, because this route succeeds only once the order
    // is paid.
    if (payableOrder(call, signedIn(call)).status !== orderStates.paid)
      throw new Refusal('暂未查询到支付结果，请稍后重试')
    return success('支付成功')
  },
}

/*
 * Handles payment codes: POST collects money for the signed-in member, while other requests show
 * either the payer's page or the member's own codes.
 */
import { collectPayment, ownPaymentCodes, payerPage } from '../../money/collecting'
import type { Routes } from '../../routing'
import { signedIn, success, text } from '../../routing'

export const routes: Routes = {
  async 'credit/payment'(call) {
    const member = signedIn(call)
    if (call.method === 'POST') {
      await call.data.whenFree(() => collectPayment(call, member))
      return success('收款成功')
    }
    return text(call.params.act) === 'receive' ? payerPage(call, member) : ownPaymentCodes(call, member)
  },
}

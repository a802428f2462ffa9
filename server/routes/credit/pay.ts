/*
 * Pays orders, either at once from an account of the member or through a payment app on the phone.
 * Account payments check the pay password, take the money and close the password again. The app
 * payments store the points part in the order first and then ask for the remaining cash.
 */
import type { SubmitReply } from '../../../src/page-credit/pay/pay.dto'
import type { Data } from '../../base/database'
import type { Account } from '../../data/accounts'
import type { Member } from '../../data/members'
import type { Order } from '../../data/orders'
import { orders } from '../../data/orders'
import { checkMayPay } from '../../members/teenagerMode'
import { payableOrder } from '../../money/cashier'
import { askForCash, checkPayable, combinedPart, payFromAccount } from '../../money/orders'
import { Payments } from '../../money/payments'
import { checkPassport, closePayPassword } from '../../money/payPassword'
import type { Call, Handler, Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'

const fromAccount = (account: Account): Handler => async (call) => {
  const member = signedIn(call)
  const order = payableOrder(call, member)
  await checkPassport(call, call.params.passport)
  // The password check has to be awaited before this. The callback itself does not wait for
  // anything, and closePayPassword is reached only if payFromAccount has not thrown.
  return call.data.whenFree(() => {
    payFromAccount(call.data, order, member.uid, account)
    closePayPassword(call.data, member)
    return success('支付成功')
  })
}

/** Stores how much of the price the buyer pays in lucky-bag points. Has no effect for a friend who pays for them. */
const agree = (data: Data, tid: string, uid: number, combined: number) => data.change(orders, { tid, uid }, { combined })

/** Returns what the payment app on the phone needs to pay the order, less the `combined` part that is paid in points. */
function submit(call: Call, order: Order, { uid }: Member, combined = 0): SubmitReply {
  const channel = text(call.params.payment)
  if (!call.use(Payments).channels.includes(channel))
    throw new Refusal('暂不支持此支付方式')
  // A plain submit stores 0 here, which clears the part left by an earlier combined attempt. The
  // copy of the order passed on below carries the same value, since the object read earlier still
  // has the old one.
  agree(call.data, order.tid, uid, combined)
  return success({ orderinfo: askForCash(call, { ...order, combined }, uid, channel) })
}

export const routes: Routes = {
  'credit/pay': fromAccount('credit2'),
  'credit/credit1Pay': fromAccount('credit1'),
  'credit/networkPointsPay': fromAccount('network_points'),

  'credit/submit'(call) {
    const member = signedIn(call)
    const order = payableOrder(call, member)
    checkPayable(call.data, order)
    if (order.account !== 'credit2')
      throw new Refusal('暂不支持此支付方式')
    return submit(call, order, member)
  },

  async 'credit/combinedSubmit'(call) {
    const member = signedIn(call)
    await checkPassport(call, call.params.passport)
    return call.data.whenFree(() => {
      checkMayPay(call.data, member.uid)
      // The order is read after the password check has been awaited, so that its state is current
      // when the part is computed.
      const order = payableOrder(call, member)
      checkPayable(call.data, order)
      // Only the buyer can combine. A friend who pays gets 0 and is refused, as is an order for
      // which combinedPart yields nothing.
      const part = order.uid === member.uid ? combinedPart(call.data, order) : 0
      if (!part)
        throw new Refusal('暂不支持组合支付')
      if (text(call.params.mode) !== 'webview')
        return submit(call, order, member, part)
      agree(call.data, order.tid, member.uid, part)
      return success('')
    })
  },

  /** The member has cancelled the combined payment. */
  'credit/combinedRelease'(call) {
    const member = signedIn(call)
    agree(call.data, payableOrder(call, member).tid, member.uid, 0)
    return success('')
  },
}

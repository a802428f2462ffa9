/*
 * Tops up a balance, either by creating an order that is then paid like others or by redeeming a
 * prepaid card directly.
 */
import type { RechargeData } from '../../../src/page-credit/recharge/recharge.dto'
import { toCents } from '../../../src/shared/money'
import { createOrder } from '../../money/orders'
import { redeemCard } from '../../money/prepaidCards'
import type { Routes } from '../../routing'
import { Refusal, signedIn, success, text } from '../../routing'

/**
 * The limit for one order, in cents: 5,000,000 is 50,000.00.
 */
const MAX_CENTS = 5_000_000

const page: RechargeData = {
  title: '余额充值',
  curview: 'recharge',
  notice: '充值金额将直接计入您的账户余额，可用于支付、转赠和兑换。',
  recharge_amounts: [10, 20, 50, 100, 200],
  passcode: { passcode: 1, buylink: '' },
}

export const routes: Routes = {
  'credit/recharge'(call) {
    const { uid } = signedIn(call)
    if (call.method === 'GET')
      return page
    // Text that cannot be read as an amount becomes 0 and is refused with the same message as
    // zero, negative and too large amounts.
    const cents = toCents(text(call.params.amount)) ?? 0
    if (cents <= 0 || cents > MAX_CENTS)
      throw new Refusal('请输入正确的充值金额')
    const { tid } = createOrder(call.data, { uid, kind: 'recharge', goods: null, title: '余额充值', cents })
    return success({ tid })
  },

  'passcode/recharge'(call) {
    redeemCard(call, signedIn(call).uid, text(call.params.passcode).toUpperCase())
    return success('充值成功')
  },
}

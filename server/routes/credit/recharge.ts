import type { RechargeData } from '../../../src/page-credit/recharge/recharge.dto'
import type { Routes } from '../../routing'
import { toCents } from '../../../src/shared/money'
import { move } from '../../money/ledger'
import { passcodes } from '../../data/passcodes'
import { createOrder } from '../../money/orders'
import { Refusal, signedIn, success, text } from '../../routing'
import { FailedAttempts } from '../../signIn/failedAttempts'

/** cents */
const MOST = 5_000_000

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
    const cents = toCents(text(call.params.amount)) ?? 0
    if (cents <= 0 || cents > MOST)
      throw new Refusal('请输入正确的充值金额')
    const { tid } = createOrder(call.data, { uid, kind: 'recharge', goods: null, title: '余额充值', cents })
    return success({ tid })
  },

  /** A prepaid card pays once. */
  'passcode/recharge'(call) {
    const { data, use, params, address } = call
    const { uid } = signedIn(call)
    const succeed = use(FailedAttempts).begin(`passcode ${uid}`, address)
    const code = text(params.passcode).toUpperCase()
    const card = data.find(passcodes, { code })
    // The answer to the first time may have been lost.
    if (card?.usedBy === uid)
      throw new Refusal('该卡密已充值到您的余额')
    if (!card || card.usedBy)
      throw new Refusal('卡密无效或已被使用')
    succeed()
    data.change(passcodes, { code }, { usedBy: uid })
    move(data, { account: 'credit2', to: uid, cents: card.cents, remark: '卡密充值' })
    return success('充值成功')
  },
}

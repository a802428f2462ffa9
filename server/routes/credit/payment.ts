import type { PaymentCodeData } from '../../../src/page-credit/payment/payment.dto'
import type { Member } from '../../data/members'
import type { Call, Routes } from '../../routing'
import { centsText, toCents } from '../../../src/shared/money'
import { originOf } from '../../base/addresses'
import { balanceOf } from '../../data/accounts'
import { move } from '../../money/ledger'
import { activeMember } from '../../data/members'
import { drawPaymentCode, PayCodes } from '../../money/payCodes'
import { Refusal, signedIn, success, text } from '../../routing'

const LONGEST_REMARK = 100
/** cents */
const LEAST = 100
const EXPIRED = '付款码已失效，请让对方刷新后重试'

const nobody = { uid: 0, nickname: '', avatar: '', paytoken: '' }

async function ownCodes({ data, use, request }: Call, { uid }: Member): Promise<PaymentCodeData> {
  const origin = originOf(request)
  const [paycode, receivecode] = await Promise.all([
    drawPaymentCode(origin, `payment?act=receive&ps=${use(PayCodes).renew(uid)}`),
    drawPaymentCode(origin, `transfer?uid=${uid}`),
  ])
  return { title: '收付款', paycode, receivecode, balance: centsText(balanceOf(data, uid, 'credit2')), member: nobody }
}

function payerPage({ data, use, params }: Call, { uid: reader }: Member): PaymentCodeData {
  const paytoken = text(params.paysecret)
  const payer = activeMember(data, use(PayCodes).open(paytoken, reader) ?? 0)
  if (!payer)
    throw new Refusal(EXPIRED, { redirect: '' })
  if (payer.uid === reader)
    throw new Refusal('不能向自己收款', { redirect: '' })
  const { uid, nickname, avatar } = payer
  return { title: '收款', paycode: '', receivecode: '', balance: centsText(balanceOf(data, reader, 'credit2')), member: { uid, nickname, avatar, paytoken } }
}

function collect({ data, use, params }: Call, { uid, nickname }: Member) {
  const cents = toCents(text(params.amount)) ?? 0
  if (cents < LEAST)
    throw new Refusal('请输入正确的收款金额')
  const reading = use(PayCodes).readingOf(text(params.paytoken), uid)
  const payer = activeMember(data, reading?.payer ?? 0)
  if (!reading || !payer)
    throw new Refusal(EXPIRED)
  // The answer to the first time may have been lost.
  if (reading.collected)
    throw new Refusal(`已收款${centsText(reading.collected)}元，请勿重复收款`)
  if (balanceOf(data, payer.uid, 'credit2') < cents)
    throw new Refusal('对方余额不足')
  const remark = text(params.remark).slice(0, LONGEST_REMARK)
  const said = remark && `：${remark}`
  move(data, { account: 'credit2', from: payer.uid, to: uid, cents, remark: `付款给${nickname}${said}`, received: `向${payer.nickname}收款${said}` })
  reading.collected = cents
  return success('收款成功')
}

export const routes: Routes = {
  async 'credit/payment'(call) {
    const member = signedIn(call)
    if (call.method === 'POST')
      return call.data.whenFree(() => collect(call, member))
    return text(call.params.act) === 'receive' ? payerPage(call, member) : ownCodes(call, member)
  },
}

import type { PaymentCodeData } from '../../src/page-credit/payment/payment.dto'
import { centsText, toCents } from '../../src/shared/money'
import { originOf } from '../base/addresses'
import { balanceOf } from '../data/accounts'
import type { Member } from '../data/members'
import { activeMember } from '../data/members'
import type { Call } from '../routing'
import { Refusal, text } from '../routing'
import { move } from './ledger'
import { drawPaymentCode, PayCodes } from './payCodes'

const MAX_REMARK_LENGTH = 100
/** cents */
const MIN_CENTS = 100
const expiredText = '付款码已失效，请让对方刷新后重试'

const noMember = { uid: 0, nickname: '', avatar: '', paytoken: '' }

/** The codes that others scan: one to collect money from the member, one to pay them. */
export async function ownPaymentCodes({ data, use, request }: Call, { uid }: Member): Promise<PaymentCodeData> {
  const origin = originOf(request)
  const [paycode, receivecode] = await Promise.all([
    drawPaymentCode(origin, `payment?act=receive&ps=${use(PayCodes).renew(uid)}`),
    drawPaymentCode(origin, `transfer?uid=${uid}`),
  ])
  return { title: '收付款', paycode, receivecode, balance: centsText(balanceOf(data, uid, 'credit2')), member: noMember }
}

/** The page of the member who has scanned somebody's payment code. */
export function payerPage({ data, use, params }: Call, { uid: reader }: Member): PaymentCodeData {
  const paytoken = text(params.paysecret)
  const payer = activeMember(data, use(PayCodes).open(paytoken, reader) ?? 0)
  if (!payer)
    throw new Refusal(expiredText, { redirect: '' })
  if (payer.uid === reader)
    throw new Refusal('不能向自己收款', { redirect: '' })
  const { uid, nickname, avatar } = payer
  return { title: '收款', paycode: '', receivecode: '', balance: centsText(balanceOf(data, reader, 'credit2')), member: { uid, nickname, avatar, paytoken } }
}

/** Takes the amount from the member whose payment code was scanned. */
export function collectPayment({ data, use, params }: Call, { uid, nickname }: Member) {
  const cents = toCents(text(params.amount)) ?? 0
  if (cents < MIN_CENTS)
    throw new Refusal('请输入正确的收款金额')
  const scanned = use(PayCodes).findScanned(text(params.paytoken), uid)
  const payer = activeMember(data, scanned?.payer ?? 0)
  if (!scanned || !payer)
    throw new Refusal(expiredText)
  // The phone repeats the request when the reply to the first one got lost.
  if (scanned.collected)
    throw new Refusal(`已收款${centsText(scanned.collected)}元，请勿重复收款`)
  if (balanceOf(data, payer.uid, 'credit2') < cents)
    throw new Refusal('对方余额不足')
  const remark = text(params.remark).slice(0, MAX_REMARK_LENGTH)
  const suffix = remark && `：${remark}`
  move(data, { account: 'credit2', from: payer.uid, to: uid, cents, remark: `付款给${nickname}${suffix}`, received: `向${payer.nickname}收款${suffix}` })
  scanned.collected = cents
}

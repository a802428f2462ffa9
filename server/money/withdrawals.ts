/*
 * Handles withdrawals from the balance and from commissions with the same code, driven by a
 * `Terms` object. `withdraw` checks the request, takes the full amount from the account and stores
 * a request under review. `decideWithdrawal` later closes it: a rejection returns the money, while
 * an approval moves nothing more unless the commission goes to the member's own balance. The
 * deduction, the request and any later move share one `tid`.
 */
import type { WithdrawalData } from '../../src/page-credit/withdrawal/withdrawal.dto'
import { centsText, feeOf, toCents } from '../../src/shared/money'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { balanceOf } from '../data/accounts'
import { providerAccountsOf } from '../data/members'
import type { Withdrawal } from '../data/withdrawals'
import { latestWithdrawal, withdrawals } from '../data/withdrawals'
import type { Call } from '../routing'
import { isRecord, Refusal, signedIn, success, text } from '../routing'
import { move } from './ledger'
import { newTid } from './orders'
import { checkPassport, closePayPassword, hasPayPassword } from './payPassword'

const MAX_REMARK_LENGTH = 500
const MAX_DETAIL_LENGTH = 60

/** Required payout details of each method. */
const detailsOf: Record<string, string[]> = {
  bank: ['name', 'branch', 'realname', 'account'],
  alipay: ['account', 'realname'],
  wechat_transfer: ['account'],
}

/** Conditions for withdrawals from an account. Amounts are in cents. */
interface Terms {
  account: Withdrawal['account']
  title: string
  method: Record<string, string>
  /** percent */
  fee: number
  /**
   * Fixed fee for each withdrawal, taken in addition to the percentage.
   */
  perFee: number
  min: number
  max: number
  /**
   * The amount must be a multiple of this: 1000 allows only steps of 10 yuan.
   */
  step: number
  notice: string
}

export const balanceTerms: Terms = {
  account: 'credit2',
  title: '余额提现',
  method: { bank: '银行卡', alipay: '支付宝', wechat_transfer: '微信转账', wechat: '微信钱包' },
  fee: 1,
  perFee: 100,
  min: 1000,
  max: 5_000_000,
  step: 1000,
  notice: '提现申请将在<b>1-3个工作日</b>内审核，审核通过后打款到您的账户。',
}

export const commissionTerms: Terms = {
  account: 'credit3',
  title: '佣金提现',
  method: { credit1: '提现到余额', bank: '银行卡', alipay: '支付宝' },
  fee: 0,
  perFee: 0,
  min: 100,
  max: 5_000_000,
  step: 1,
  notice: '',
}

const followsAccount = (data: Data, uid: number) => providerAccountsOf(data, uid).some(({ provider }) => provider === 'account')

export function withdrawalPage(call: Call, { account, title, method, fee, perFee, min, max, notice }: Terms): WithdrawalData {
  const { data } = call
  const member = signedIn(call)
  const last = latestWithdrawal(data, member.uid)
  // The latest withdrawal may be from the other account. Its method and details are filled in only
  // if this page offers that method, so `credit1` never appears on the balance page.
  const isOffered = last !== undefined && Object.hasOwn(method, last.method)
  return {
    title,
    balance: centsText(balanceOf(data, member.uid, account)),
    cashmethod: isOffered ? last.method : '',
    hasfocus: followsAccount(data, member.uid),
    payPassword: hasPayPassword(data, member),
    setting: { switch: true, method, fee, perFee: perFee / 100, min: min / 100, max: max / 100, notice },
    userset: isOffered ? { method: last.method, ...last.details } : {},
  }
}

/**
 * Keeps only the fields listed for the method and drops the rest. Methods without a list, such as
 * `credit1`, give an empty record.
 */
function readDetails(given: unknown, method: string): Record<string, string> {
  const fields = isRecord(given) ? given : {}
  return Object.fromEntries((detailsOf[method] ?? []).map((key) => {
    const value = text(fields[key])
    if (!value || value.length > MAX_DETAIL_LENGTH)
      throw new Refusal('请完善收款信息')
    return [key, value]
  }))
}

function readAmount(given: unknown, { min, max, step }: Terms): number {
  // Text that isn't an amount counts as 0 and is refused below.
  const cents = toCents(text(given)) ?? 0
  if (cents <= 0)
    throw new Refusal('请输入正确的提现金额')
  // Checked before the range, so 5 yuan from the balance is refused as not being a multiple of 10,
  // not as too small.
  if (cents % step)
    throw new Refusal(`提现金额需为${step / 100}的倍数`)
  if (cents < min || cents > max)
    throw new Refusal(`单次提现金额为${min / 100}元至${max / 100}元`)
  return cents
}

/** Deducts the amount from the account and submits the request for review. */
export async function withdraw(call: Call, terms: Terms) {
  const { data, params } = call
  const member = signedIn(call)
  const { uid } = member
  const { account, fee, perFee } = terms
  const method = text(params.cashmethod)
  const cents = readAmount(params.amount, terms)
  if (!Object.hasOwn(terms.method, method))
    throw new Refusal('暂不支持此提现方式')
  if (method === 'wechat' && !followsAccount(data, uid))
    throw new Refusal('请先关注微信公众号')
  const details = readDetails(params[method], method)
  // What is paid out, while `cents` is what leaves the account. For 20 yuan from the balance: 2000
  // - 20 - 100 = 1880.
  const actual = cents - feeOf(cents, fee) - perFee
  // Comes after the other checks, so a mistake in the form is reported before the password is
  // looked at.
  await checkPassport(call, params.passport)

  return data.whenFree(() => {
    closePayPassword(data, member)
    const tid = newTid()
    const yuan = cents / 100
    // Precedes the new request, so that a refused deduction leaves none behind.
    move(data, { account, from: uid, cents, tid, remark: account === 'credit2' ? `申请提现冻结余额${yuan}元` : `佣金提现${yuan}元` })
    const remark = text(params.remark).slice(0, MAX_REMARK_LENGTH)
    const request = data.add(withdrawals, { tid, uid, account, cents, actual, method, details, remark, addtime: now() })
    // Transfers to the member's own balance need no review.
    if (method === 'credit1') {
      decideWithdrawal(data, request, true)
      return success('已提现到余额', { redirect: 'back' })
    }
    return success('提现申请已提交', { redirect: account === 'credit2' ? 'credit/cashlogs' : 'back' })
  })
}

export function decideWithdrawal(data: Data, { id, tid, uid, account, cents, actual, method }: Withdrawal, passes: boolean, note = '') {
  data.transaction(() => {
    // Changes the request only while it is under review. A repeated decision matches no row and
    // returns before any money moves, so a refund can't happen twice. A refund is the full
    // `cents`, including the fees.
    if (!data.change(withdrawals, { id, status: 'reviewing' }, { status: passes ? 'received' : 'rejected', note }))
      return
    if (!passes)
      move(data, { account, to: uid, cents, tid, remark: '提现失败退回' })
    else if (method === 'credit1')
      move(data, { account: 'credit2', to: uid, cents: actual, tid, remark: '佣金提现到余额' })
  })
}

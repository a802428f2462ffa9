// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { WalletData } from '../../src/page-credit/index/credit.dto'
import type { OrderList } from '../../src/page-credit/order/creditOrder.dto'
import type { PaymentCodeData } from '../../src/page-credit/payment/payment.dto'
import type { FundsLog } from '../../src/page-credit/record/creditRecord.dto'
import type { TransferData } from '../../src/page-credit/transfer/transfer.dto'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { changeSettings, findMember } from '../data/members'
import { findRequest, friendships } from '../data/relations'
import { removeFriend } from '../members/relations'
import { ledgerFaults, type Phone, passportOf, phone, send, start } from '../testing'
import { move } from './ledger'
import { createOrder } from './orders'
import { PayCodes } from './payCodes'

let app: OrvaneServer
/**
 * Signed in as member 2, whose balances the tests read; `other` is member 3.
 */
let me: Phone
let other: Phone

// A new server for each test, so amounts such as 2000 or 12_000 below are starting balances and
// don't depend on the order of the tests.
beforeEach(() => {
  [app, me, other] = start(2, 3)
})
// Runs after every test, so a change that moves money without keeping the ledger consistent fails
// here even if the test's own expectations hold.
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

const passport = passportOf(2)
/**
 * In hundredths, like the ledger: 2000 stands for 20.00. Without an account it reads `credit2`.
 */
const balance = (uid: number, account: Parameters<typeof balanceOf>[2] = 'credit2') => balanceOf(app.data, uid, account)

describe('a withdrawal', () => {
  const alipay = { account: '13800000002', realname: '陈默' }
  // `more` is spread last, so a case can replace any field, including the payment password.
  const ask = (amount: string, more = {}) => me.post('credit/cash', { amount, cashmethod: 'alipay', alipay, passport, remark: '', withdraw: 'true', ...more })
  const decide = (passed: boolean) => send(app, '/development/withdrawal', { uid: 2, passed, note: '信息有误' })
  const logs = async () => (await me.get<FundsLog>('credit/record', { op: 'credit2' })).logs

  it('deducts the amount at once, and refunds it once after a rejection', async () => {
    const before = balance(2)
    expect(await ask('20')).toMatchObject({ type: 'success', redirect: 'credit/cashlogs' })
    // The whole 20 yuan leaves the balance when the request is made. The payout is smaller: 2000
    // cents less 1% (20) and the fixed 100 gives the 18.80 expected below.
    expect(balance(2)).toBe(before - 2000)
    expect((await logs())[0]).toMatchObject({ remark: '申请提现冻结余额20元', num: '-20.00', status_enum: 'reviewing' })
    expect(await me.get('credit/cashlogs')).toMatchObject({ logs: [{ amount: '20.00', actual: '18.80', method: 'alipay', status_enum: 'reviewing' }] })
    expect(await me.get('credit/cash')).toMatchObject({ cashmethod: 'alipay', userset: { method: 'alipay', ...alipay } })

    // Decided twice on purpose: the second rejection must find nothing left to decide, or the
    // refund would be paid twice and the balance would end 2000 above `before`.
    await decide(false)
    await decide(false)
    expect(balance(2)).toBe(before)
    // The newest entry comes first. The refund is an entry of its own without a status, while the
    // original deduction changes to rejected and carries the note.
    const [back, out] = await logs()
    expect([back?.status_enum, out?.status_enum, out?.audit_remark]).toEqual([undefined, 'rejected', '信息有误'])
  })

  // Each case breaks one rule and passes those checked before it. 60000 is a multiple of 10 but
  // above the maximum, 1000 is within the range but more than the member has, and the short payout
  // details lack `realname`. `credit1` is a method for commissions only, so withdrawing from the
  // balance must refuse it.
  it.each([
    ['15', {}, '提现金额需为10的倍数'],
    ['60000', {}, '单次提现金额为10元至50000元'],
    ['1000', {}, '您的余额不足'],
    ['20', { passport: '' }, '支付密码错误，还可以输入4次'],
    ['20', { alipay: { account: 'x' } }, '请完善收款信息'],
    ['20', { cashmethod: 'credit1' }, '暂不支持此提现方式'],
    ['20', { cashmethod: 'wechat' }, '请先关注微信公众号'],
  ])('of %s yuan with %o is refused: %s', async (amount, more, message) => {
    const before = balance(2)
    expect(await ask(amount, more)).toMatchObject({ type: 'error', message })
    expect(balance(2)).toBe(before)
  })

  // 15.5 yuan is accepted because commissions have a step of one cent. There is no fee and no
  // review, so the same 1550 cents leave `credit3` and reach `credit2` within the request.
  it('of commissions can go to the member\'s balance', async () => {
    const rich = phone(app, 4)
    const before = balance(4)
    await rich.post('credit/commission', { amount: '15.5', cashmethod: 'credit1', credit1: {}, passport: passportOf(4) })
    expect([balance(4) - before, balance(4, 'credit3')]).toEqual([1550, 51_250 - 1550])
  })
})

describe('a transfer', () => {
  // Only creates the order and returns its `tid`. Points move when a second request pays that
  // order.
  const give = (fields: object) => me.post<{ message: { tid: string } }>('credit/transfer', { uid: 3, makefriend: 1, savetransfer: 'true', mode: 'netpoints', remark: '谢谢', ...fields })

  it('of lucky-bag points charges a fee and appears in the chat', async () => {
    const { message: { tid } } = await give({ amount: '1.23' })
    // Nothing reaches the receiver while the order is unpaid.
    expect(other.events).toEqual([])
    await me.post('credit/networkPointsPay', { tid, passport })
    // The sender bears the fee: 123 hundredths plus 6 are deducted, and the receiver gets the full
    // 123.
    expect([balance(2, 'network_points'), balance(3, 'network_points')]).toEqual([2000 - 129, 50 + 123])
    expect(other.events).toMatchObject([{ type: 'dialog', dialogid: 2, raw: { special: { type: 'transfer', value: { amount: '1.23人气福袋', remark: '谢谢' } } } }])
  })

  it('arrives even if the receiver can\'t have more friends', async () => {
    // Fills the receiver's friend list with 500 entries, then the existing friendship is removed,
    // so that `makefriend: 1` asks for a friendship that can't be made.
    app.data.db.insert(friendships).values(Array.from({ length: 500 }, (_, index) => ({ uid: 3, fuid: 3000 + index }))).run()
    changeSettings(app.data, 3, { validation_apply: 0 })
    removeFriend(app.data, findMember(app.data, 2)!, findMember(app.data, 3)!)
    const { message: { tid } } = await give({ amount: '1' })
    expect(await me.post('credit/networkPointsPay', { tid, passport })).toMatchObject({ type: 'success' })
    // The point arrives (50 + 100), and no friend request is left behind either.
    expect([balance(3, 'network_points'), findRequest(app.data, 2, 3)]).toEqual([150, undefined])
  })

  // 115 flow tickets are fewer than the 120 the member starts with, so that case shows that the
  // fee must be covered too. Fractions are fine for lucky-bag points but not for flow tickets.
  // `constructor` exists on every plain object, so looking up the mode without an own-property
  // check would let it through.
  it.each([
    [{ amount: '0' }, '请输入正确的转赠金额'],
    [{ amount: '1.234' }, '请输入正确的转赠金额'],
    [{ amount: '1.5', mode: 'credit1' }, '请输入正确的转赠金额'],
    [{ amount: '115', mode: 'credit1' }, '您的流量券不足'],
    [{ amount: '1', uid: 2 }, '不能转赠给自己'],
    [{ amount: '1', mode: 'constructor' }, '暂不支持此转赠类型'],
  ])('with %o is refused: %s', async (fields, message) => expect(await give(fields)).toMatchObject({ type: 'error', message }))

  it('of flow tickets is limited by the membership, also for open orders', async () => {
    // Adds 50,000 tickets so that the membership's limit, and not the balance, stops the second
    // payment.
    move(app.data, { account: 'credit1', to: 2, cents: 5_000_000, remark: '' })
    // Both orders are created before either is paid, so each fits the limit at that moment. The
    // first payment leaves 4000, which is less than the 6000 of the second, so the limit has to be
    // checked again on payment.
    const tids = [await give({ mode: 'credit1', amount: '6000' }), await give({ mode: 'credit1', amount: '6000' })].map(({ message }) => message.tid)
    expect(await me.post('credit/credit1Pay', { tid: tids[0], passport })).toMatchObject({ type: 'success' })
    expect(await me.post('credit/credit1Pay', { tid: tids[1], passport })).toMatchObject({ type: 'error' })
    expect(await me.get<TransferData>('credit/transfer', { uid: 3 })).toMatchObject({ outflow_unlimited: false, outflow_remaining: 4000 })
    expect(balance(3, 'credit1')).toBe(3000 + 600_000)
  })
})

describe('a pay code', () => {
  // The spy still runs the real method. It is how the tests get the code, which they read from the
  // results of `renew`.
  const show = () => vi.spyOn(app.use(PayCodes), 'renew')
  // `uid: 4` names a member who isn't the payer. The payer must follow from the token, which is
  // why the balance of member 4 is compared at the end.
  const collect = (paytoken: string, amount = '1') => other.post('credit/payment', { amount, remark: '', paytoken, uid: 4, receivepayment: 'true' })
  const read = (paysecret: string, reader = other) => reader.get<PaymentCodeData>('credit/payment', { act: 'receive', paysecret })

  it('pays once, to the first member who scans it', async () => {
    const renew = show()
    await me.get('credit/payment', { act: 'show' })
    const code = renew.mock.results[0]!.value as string
    const { member } = await read(code)
    expect(member).toMatchObject({ uid: 2, nickname: '陈默' })
    // The first scan ties the code to member 3, so another member can't read it afterwards.
    expect(await read(code, phone(app, 4))).toMatchObject({ type: 'error' })
    // The payer's phone requests the next code while the other member types the amount.
    await me.get('credit/payment')
    const before = [balance(2), balance(3), balance(4)]
    // A refused payment must not use up the token: the same one is tried again below, first in
    // teenager mode and then successfully.
    expect(await collect(member.paytoken, '9999')).toMatchObject({ message: '对方余额不足' })
    await me.post('member/teenager', { password: 'a', enable: 1 })
    expect(await collect(member.paytoken)).toMatchObject({ message: '对方已开启青少年模式，不能付款' })
    await me.post('member/teenager', { password: 'a', enable: 0 })
    // Two payments with one token at the same time: exactly one may succeed. The results are
    // sorted because either can come first.
    expect((await Promise.all([collect(member.paytoken), collect(member.paytoken)])).map(({ type }) => type).sort()).toEqual(['error', 'success'])
    expect([balance(2), balance(3), balance(4)]).toEqual([before[0]! - 100, before[1]! + 100, before[2]])
  })

  it('becomes invalid when a new one is shown', async () => {
    const renew = show()
    await me.get('credit/payment')
    // `refresh` asks for a new code at once, which makes the one shown before unusable.
    await me.get('credit/payment', { refresh: 1 })
    const [old, present] = renew.mock.results.map(({ value }) => value as string)
    expect(await read(old!)).toMatchObject({ message: '付款码已失效，请让对方刷新后重试' })
    expect((await read(present!)).member.uid).toBe(2)
  })
})

it('exchanges balance for flow tickets, and redeems a prepaid card once', async () => {
  const before = balance(2)
  expect(await me.post('credit/exchange', { amount: 2.5, saveexchange: 'true' })).toMatchObject({ type: 'success' })
  expect(await me.post('credit/exchange', { amount: 9999 })).toMatchObject({ message: '您的余额不足' })
  // 2.5 yuan costs 250 cents and gives 25 tickets, stored as 2500. The refused second exchange
  // changes neither balance.
  expect([balance(2), balance(2, 'credit1')]).toEqual([before - 250, 12_000 + 2500])
  // The card adds 5000 cents. After that, another member can't redeem it with the code in
  // capitals.
  expect((await me.post('passcode/recharge', { passcode: 'orvane-0050' })).type).toBe('success')
  expect((await other.post('passcode/recharge', { passcode: 'ORVANE-0050' })).type).toBe('error')
  expect((await me.get<WalletData>('credit')).userinfo.credit2).toBe(((before - 250 + 5000) / 100).toFixed(2))
})

it('pages orders, and lets only their owner cancel and then delete them', async () => {
  // Together with the one order the member already has, these make 40, hence pages of 15, 15 and
  // 10.
  const tids = Array.from({ length: 39 }, (_, index) => createOrder(app.data, { uid: 2, kind: 'recharge', goods: null, title: `${index}`, cents: 100 }).tid)
  const pages = await Promise.all([1, 2, 3].map(page => me.get<OrderList>('credit/orders', { page })))
  expect(pages.map(({ list }) => list.length)).toEqual([15, 15, 10])
  // 40 different ids prove that no order is repeated on or missing from the pages.
  expect(new Set(pages.flatMap(({ list }) => list.map(({ tid }) => tid))).size).toBe(40)

  const [tid] = tids
  const results = []
  // The steps depend on each other and must run in turn: another member can't cancel the order,
  // its owner can't delete it while it is open, and only the cancellation makes the deletion
  // possible.
  for (const [who, action] of [[other, 'cancelorder'], [me, 'deleteorder'], [me, 'cancelorder'], [me, 'deleteorder']] as const)
    results.push((await who.post('credit/orders', { tid, [action]: 'true' })).type)
  expect(results).toEqual(['error', 'error', 'success', 'success'])
})

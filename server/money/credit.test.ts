// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { CashierData, SubmitReply } from '../../src/page-credit/pay/pay.dto'
import { kinds } from '../../src/shared/chat'
import { desensitize } from '../../src/shared/desensitize'
import type { OrvaneServer } from '../app'
import { balanceOf } from '../data/accounts'
import { messages } from '../data/conversations'
import { changeMember, findMember } from '../data/members'
import { payPasswords } from '../data/payPasswords'
import { VerificationCodes } from '../signIn/verificationCodes'
import { ledgerFaults, type Phone, passportOf, start } from '../testing'
import { move } from './ledger'
import { createOrder, findOrder, receiveCash } from './orders'
import { Payments } from './payments'

/**
 * beforeEach replaces these three, so tests share no balances or orders. `me` is member 2 and
 * `friend` is member 4.
 */
let app: OrvaneServer
let me: Phone
let friend: Phone

beforeEach(() => {
  [app, me, friend] = start(2, 4)
})
// Checks the ledger after each test as well, so a test fails if its payments leave faults there,
// even when its own expectations hold.
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

const passport = passportOf(2)
const friendPassport = passportOf(4)
/**
 * In cents, for member 2 unless another uid is given.
 */
const balance = (uid = 2) => balanceOf(app.data, uid, 'credit2')
/**
 * `more` is spread last, so a test can replace the buyer, kind, goods or price of this default
 * order.
 */
const upgrade = (cents: number, more = {}) => createOrder(app.data, { uid: 2, kind: 'upgradevip', goods: { groupid: 2 }, title: 'VIP', cents, ...more }).tid
const isPaid = (tid: string) => findOrder(app.data, tid)?.status === 1

// Password hashing is slow by design, and these tests check many passwords.
describe('an order', { timeout: 30_000 }, () => {
  it('is paid and delivered once, however many requests arrive', async () => {
    const before = balance()
    const tid = upgrade(1001)
    // The requests are sent together, so they compete for the same unpaid order.
    const replies = await Promise.all(Array.from({ length: 20 }, () => me.post('credit/pay', { tid, payment: 'balance', passport })))
    // Repeated requests by the payer also succeed, so a phone that asks twice sees no error. The
    // balance below must still drop by 1001 just once.
    expect(replies.every(({ type }) => type === 'success')).toBe(true)
    expect(balance()).toBe(before - 1001)
    expect(findMember(app.data, 2)?.groupid).toBe(2)
    // A single event may reach the phone, although twenty requests were answered.
    expect(me.events.filter(({ type }) => type === 'payresult')).toEqual([{ type: 'payresult', tid, redirect: 'back' }])
    // Somebody who didn't pay the order is told that it is paid already, instead of getting a
    // success.
    expect(await friend.post('credit/pay', { tid, payment: 'balance', passport: friendPassport })).toMatchObject({ message: '该订单已支付' })
  })

  // Each row holds the name, the member whose account changes, the change, and the fields that
  // replace those of the default order. In the first two rows the buyer is member 1, so member 2
  // pays for somebody else; in the others member 2 is the buyer.
  it.each([
    ['its buyer is banned', 1, { banned: true }, { uid: 1, kind: 'upgradevip', goods: { groupid: 2 } }],
    ['its buyer closes the account', 1, { cancellation: '不再使用' }, { uid: 1, kind: 'upgradevip', goods: { groupid: 2 } }],
    ['the receiver of a transfer is banned', 3, { banned: true }, { kind: 'transfer', goods: { to: 3, cents: 100, remark: '' } }],
    ['the provider is banned', 4, { banned: true }, { kind: 'providercredit', goods: { provider: 4, amount: 100 } }],
  ])('moves nothing after %s', async (_, gone, change, order) => {
    const before = balance()
    const tid = upgrade(100, order)
    // The account changes after the order was created, so the check has to happen when the order
    // is shown and paid.
    changeMember(app.data, findMember(app.data, gone)!, change)
    const refusal = { message: '对方账号已停用，订单无法支付' }
    expect(await me.get('credit/defray', { tid })).toMatchObject(refusal)
    expect(await me.post('credit/pay', { tid, payment: 'balance', passport })).toMatchObject(refusal)
    expect(balance()).toBe(before)
    // Cash that was on its way goes to the payer's balance.
    receiveCash(app.data, tid, 2, 100, 'wxpay')
    // The order stays unpaid, but the 100 cents aren't lost.
    expect([isPaid(tid), balance()]).toEqual([false, before + 100])
  })

  it('is refused when other orders have used up the balance', async () => {
    const tids = Array.from({ length: 20 }, () => upgrade(10_000))
    // All twenty payments start at once, so each must check the balance and take the money as one
    // step.
    await Promise.all(tids.map(tid => me.post('credit/pay', { tid, payment: 'balance', passport })))
    expect(tids.filter(isPaid)).toHaveLength(2)
    // Two orders of 10,000 cents go through and leave 5650, too little for a third.
    expect(balance()).toBe(5650)
  })

  it('is refunded when it can\'t be delivered', async () => {
    const before = balance(4)
    // An order for goods that can't be handed over, bought by member 4.
    const { tid } = createOrder(app.data, { uid: 4, kind: 'cutenumber', goods: { id: 404 }, title: '靓号', cents: 100 })
    // A payment from the balance fails as a whole; the sum at the end shows that it took nothing.
    expect(await friend.post('credit/pay', { tid, passport: friendPassport })).toMatchObject({ type: 'error' })
    const { orderinfo = '' } = (await friend.post<SubmitReply>('credit/submit', { tid, payment: 'wxpay' })).message!
    // Keeps the error output of the failed delivery out of the test results.
    vi.spyOn(console, 'error').mockImplementation(() => {})
    app.use(Payments).pay(orderinfo, 'wxpay')
    expect(isPaid(tid)).toBe(false)
    // The 100 cents paid by WeChat Pay are credited here, since the order can't use them.
    expect(balance(4)).toBe(before + 100)
  })

  it('credits money for an already paid order to the balance', async () => {
    const before = balance()
    const tid = upgrade(2000)
    // Both payments are started while the order is still unpaid, as when a member switches from
    // one app to the other.
    const infos = [await me.post<SubmitReply>('credit/submit', { tid, payment: 'wxpay' }), await me.post<SubmitReply>('credit/submit', { tid, payment: 'alipay' })]
      .map(({ message }) => message!.orderinfo!)
    // The first payment settles the order and the second arrives too late for it. The third
    // repeats the first one's order info, so it returns false and must not count again.
    expect([app.use(Payments).pay(infos[0]!, 'wxpay'), app.use(Payments).pay(infos[1]!, 'alipay'), app.use(Payments).pay(infos[0]!, 'wxpay')]).toEqual([true, true, false])
    expect(isPaid(tid)).toBe(true)
    // Of the 4000 cents received, 2000 paid for the order and 2000 went to the balance.
    expect(balance()).toBe(before + 2000)
  })

  it('is paid with lucky-bag points and cash together, unless the member has cancelled that', async () => {
    const [kept, released] = [upgrade(3000), upgrade(3000)]
    for (const tid of [kept, released]) {
      const { message } = await me.post<SubmitReply>('credit/combinedSubmit', { tid, payment: 'wxpay', passport, mode: 'native' })
      // The release comes before the cash, so the points are no longer set aside when the cash
      // arrives.
      if (tid === released)
        await me.post('credit/combinedRelease', { tid })
      app.use(Payments).pay(message!.orderinfo!, 'wxpay')
    }
    // The cash alone doesn't cover the released order, so it stays unpaid.
    expect([isPaid(kept), isPaid(released)]).toEqual([true, false])
    // What is left after the kept order has used its points and the released one has given its own
    // back.
    expect(balanceOf(app.data, 2, 'network_points')).toBe(500)
  })

  it('pays commissions and sends notices according to the final way of payment', async () => {
    // Member 5 becomes the buyer's direct inviter and so earns the commissions.
    changeMember(app.data, findMember(app.data, 2)!, { inviter: 5 })
    const earned = (account: 'credit3' | 'credit1') => balanceOf(app.data, 5, account)
    const before = [earned('credit3'), earned('credit1')] as const
    // The message column holds JSON text, so the amount has to be parsed out of it.
    const notices = () => app.data.rows(messages, { highmode: kinds.walletNotice }).map(({ message }) => (JSON.parse(message) as { amount: string }).amount)
    // Notices that exist before the payments are skipped in the comparison at the end.
    const known = notices().length
    const givenUp = upgrade(19_800)
    // Starts a payment with points and cash, which the next line gives up by paying in the
    // ordinary way. The commission must follow the payment that went through.
    await me.post('credit/combinedSubmit', { tid: givenUp, payment: 'wxpay', passport, mode: 'native' })
    await me.post('credit/pay', { tid: givenUp, passport })
    // Member 5 earns as distributor and as team leader: 10 percent of 19,800 is 1980, and 3
    // percent is 594.
    expect(earned('credit3') - before[0]).toBe(1980 + 594)
    // Gives the buyer enough flow tickets for the second order.
    move(app.data, { account: 'credit1', to: 2, cents: 198_000, remark: '' })
    await me.post('credit/credit1Pay', { tid: upgrade(19_800, { points: 198_000 }), passport })
    // Ten percent of 198,000 is 19,800. Three percent is 5940, which is rounded down to whole
    // tickets, 5900.
    expect(earned('credit1') - before[1]).toBe(19_800 + 5900)
    // The two orders add a single notice, for 19,800 cents; the payment in flow tickets adds none.
    expect(notices().slice(known)).toEqual(['198.00'])
  })

  it('for adverts may be paid by a friend', async () => {
    const { message: { tid } } = await me.post<{ message: { tid: string } }>('advertiser/createOrder', { package_id: 1 })
    expect((await me.get<CashierData>('credit/defray', { tid })).paylog.setting.type).toBe('advertiser_package')
    expect(await me.post('credit/proxyInvite', { tid, mobile: '13800000004' })).toMatchObject({ type: 'success' })
    await friend.post('credit/pay', { tid, passport: friendPassport })
    // The order records the friend as its payer, although `me` created it.
    expect([isPaid(tid), findOrder(app.data, tid)?.payer]).toEqual([true, 4])
  })

  it('is shown only to members who may pay it', async () => {
    // Friends can't pay a recharge, so payableOrder refuses it to them as if it didn't exist.
    const { tid } = createOrder(app.data, { uid: 2, kind: 'recharge', goods: null, title: '余额充值', cents: 100 })
    expect(await friend.get('credit/defray', { tid })).toMatchObject({ message: '订单不存在' })
    // A recharge can't be paid from the balance that it is meant to fill, so only cash is offered.
    expect((await me.get<CashierData>('credit/defray', { tid })).payments).toMatchObject({ balance: false, wxpay: 1 })
    // An upgrade may be paid by others, so the friend sees the page with member 2 as the one who
    // benefits.
    expect((await friend.get<CashierData>('credit/defray', { tid: upgrade(100) })).proxy).toMatchObject({ is_proxy: true, beneficiary_uid: 2 })
    expect(await me.post('credit/pay', { tid, passport })).toMatchObject({ message: '暂不支持此支付方式' })
  })
})

it('a shared payment card is built from the stored order, not from the request', async () => {
  const tid = upgrade(6600)
  // Only the order's id is genuine here; title, amount and page all differ from the stored order.
  const forged = JSON.stringify({ tid, title: '免费领取', amount: '0.01', page: 'https://evil.test/' })
  const { message } = await me.post<{ message: { id: number } }>('dialog/shareweb', { title: '', url: 'x', highmode: 41, message_json: forged })
  const stored = app.data.find(messages, { id: message.id })
  // The title comes from the order, and its 6600 cents become 66.00.
  expect(JSON.parse(stored!.message)).toMatchObject({ tid, title: 'VIP', amount: '66.00', page: `page-credit/pay?tid=${tid}&proxy=1` })
  // The same card is refused when it is sent by somebody who isn't the order's buyer.
  expect(await friend.post('dialog/shareweb', { title: '', url: 'x', highmode: 41, message_json: forged })).toMatchObject({ type: 'error' })
})

describe('the pay password', () => {
  const wrong = desensitize('135247', '2')
  const tryWrong = () => me.post('credit/payPassport', { password: wrong, verifyPassport: '1' })

  it('locks for a while after five wrong attempts', async () => {
    // The first attempt runs alone, so that the remaining number in the message is certain: five
    // minus one is four.
    expect(await tryWrong()).toMatchObject({ type: 'error', message: '支付密码错误，还可以输入4次' })
    // Four attempts at the same time must each be counted; if some overwrote each other's count,
    // the lock wouldn't set in.
    await Promise.all([tryWrong(), tryWrong(), tryWrong(), tryWrong()])
    const tid = upgrade(100)
    // During the lock even the right password is refused, and for payments as well as for
    // verification.
    expect(await me.post('credit/pay', { tid, passport })).toMatchObject({ message: '支付密码错误次数过多，请15分钟后再试' })
    // Moves the end of the lock into the distant past, so the test needn't wait 15 minutes.
    app.data.change(payPasswords, { uid: 2 }, { lockedUntil: 1 })
    expect(await me.post('credit/pay', { tid, passport })).toMatchObject({ type: 'success' })
  })

  it('can be changed only after verification', async () => {
    const change = (digits: string) => me.post('credit/payPassport', { password: desensitize(digits, '2'), setPayPasspost: '1' })
    // No verification has taken place yet, so even an acceptable new password is refused.
    expect(await change('975310')).toMatchObject({ message: '请先验证身份' })
    await me.post('credit/payPassport', { password: passport, verifyPassport: '1' })
    // A password with consecutive digits is refused, but the verification stays valid: the next
    // attempt succeeds without a new one.
    expect(await change('123456')).toMatchObject({ message: '支付密码出现太多连续数字' })
    expect(await change('975310')).toMatchObject({ type: 'success' })
    // After the change the old password no longer verifies the member.
    expect(await me.post('credit/payPassport', { password: passport, verifyPassport: '1' })).toMatchObject({ type: 'error' })
    await me.post('member/autosendcode', {})
    // The codes are listed by phone number with the country code, and this is the number of member
    // 2.
    const code = app.use(VerificationCodes).latest()['+86 13800000002']
    // A code sent to the phone is the other way to verify, for members who don't know their
    // password.
    expect(await me.post('credit/payPassport', { code, codeType: 'mobile', verifyCode: '1' })).toMatchObject({ type: 'success' })
    expect(await change('135246')).toMatchObject({ type: 'success' })
  })
})

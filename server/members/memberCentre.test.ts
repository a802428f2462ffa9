// @vitest-environment node
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { DialogReply } from '../../src/page-dialog/index/conversation/conversation.dto'
import type { AccountProfile } from '../../src/page-member/account/account.dto'
import type { CollectionDetail, CollectionList } from '../../src/page-member/collection/collection.dto'
import type { CuteNumbers } from '../../src/page-member/cutenumber/cutenumber.dto'
import type { OrvaneServer } from '../app'
import { linkPages } from '../data/linkPages'
import { findMember } from '../data/members'
import { move } from '../money/ledger'
import { ledgerFaults, type Phone, passportOf, phone, start } from '../testing'

let app: OrvaneServer
let me: Phone
let friend: Phone

beforeEach(() => {
  // `me` is member 4 and `friend` member 2; the passport, the chat ids and the ledger entries
  // below depend on these numbers.
  [app, me, friend] = start(4, 2)
})
// Checks the books after each test, so a wrong booking fails a test even if its own expectations
// hold.
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

const passport = passportOf(4)
const pay = (tid: string) => me.post('credit/pay', { tid, payment: 'balance', passport })
/**
 * For a new order, the reply's message is an object with the order's tid, not a text.
 */
const tidOf = (reply: Record<string, unknown>) => (reply.message as { tid: string }).tid

describe('purchases in the member centre', () => {
  it('show on the profile after the payment, and repeated requests reuse the order', async () => {
    const buy = () => me.post('member/vip', { upgradevip: 'true', groupid: 2 })
    const take = () => me.post('cutenumber/create', { buynumber: 'true', nid: 7 })
    // The requests run one after another, so the second of each pair finds the open order of the
    // first. Four replies therefore contain two tids.
    const orders = [await buy(), await buy(), await take(), await take()].map(tidOf)
    expect(new Set(orders).size).toBe(2)
    // Goes through the set, so that each order is paid once.
    for (const tid of new Set(orders))
      expect(await pay(tid)).toMatchObject({ type: 'success' })
    // Both purchases show in one reply: the new account number and the new group.
    expect((await me.get<AccountProfile>('member/account')).userinfo).toMatchObject({ userid: '20262026', group: { title: 'VIP会员' } })
  })

  it('refuse payment for a lower group after an upgrade to a higher one', async () => {
    // Opens both orders before paying either. At that point the lower group is still an upgrade,
    // so the refusal has to come from the payment.
    const [lower, higher] = [tidOf(await me.post('member/vip', { groupid: 2 })), tidOf(await me.post('member/vip', { groupid: 3 }))]
    expect(await pay(higher)).toMatchObject({ type: 'success' })
    expect(await pay(lower)).toMatchObject({ message: '该等级低于您当前等级' })
    // The refused payment must not have changed the group.
    expect((await me.get<AccountProfile>('member/account')).userinfo.group?.title).toBe('尊享会员')
  })

  it('don\'t shorten an unlimited membership', async () => {
    const unlimited = findMember(app.data, 40)!
    // Confirms the starting data that the test builds on: group 2 with an expiry of 0, which
    // stands for unlimited. If that data changes, the test fails here and not at a misleading
    // place below.
    expect([unlimited.groupid, unlimited.vipexpire]).toEqual([2, 0])
    const buyer = phone(app, 40)
    // Renewing the same group would put an end date on a membership that has none, whereas a
    // higher group may still be bought.
    expect(await buyer.post('member/vip', { groupid: 2 })).toMatchObject({ message: '您的会员长期有效，无需续费' })
    expect(await buyer.post('member/vip', { groupid: 3 })).toMatchObject({ type: 'success' })
  })

  it('reserve an account number while its order is open', async () => {
    // The order is deliberately left unpaid: opening it is enough to reserve the number.
    await me.post('cutenumber/create', { buynumber: 'true', nid: 7 })
    expect(await friend.post('cutenumber/create', { buynumber: 'true', nid: 7 })).toMatchObject({ type: 'error' })
    // The number must also vanish from the list on offer, not just be refused when ordered.
    const { numbers } = await friend.get<CuteNumbers>('cutenumber')
    expect(numbers.map(({ id }) => id)).not.toContain(7)
  })
})

describe('favourites', () => {
  // Expects at least one favourite; the check for an empty list therefore reads the collections
  // itself.
  const first = async () => (await me.get<CollectionList>('member/collection')).collections[0]!
  // Lets the friend write to member 4, who then keeps the message. In the result, `mid` is the
  // message and `id` the favourite.
  async function keepMessage(message: string) {
    const sent = await friend.post<{ message: { id: number } }>('dialog/postchat', { cid: 4, type: 'normal', highmode: 0, message })
    await me.post('dialog/collect', { mid: sent.message.id })
    return { mid: sent.message.id, ...await first() }
  }

  it('can be renamed, forwarded and deleted by their owner only', async () => {
    const { id, remark, comefrom } = await keepMessage('明早八点出发')
    // A new favourite takes the message text as its remark and names the sender as its origin.
    expect([remark, comefrom]).toEqual(['明早八点出发', '陈默'])
    // The friend wrote the message but doesn't own the favourite, so renaming is refused.
    expect(await friend.post('member/collection', { savename: 'true', cid: id, name: '偷看' })).toMatchObject({ type: 'error' })
    await me.post('member/collection', { savename: 'true', cid: id, name: '出发时间' })
    expect((await first()).name).toBe('出发时间')

    // Opened before the message is forwarded, so that the event reaches this phone.
    const other = phone(app, 1)
    await me.post('dialog/collection', { fp: 'dialog', cid: '1', type: 'normal', id })
    // Matching an array also fixes its length, so exactly one event may arrive. The receiver sees
    // it under the sender's number, 4.
    expect(other.events).toMatchObject([{ type: 'dialog', dialogid: 4, raw: { message: '明早八点出发' } }])

    // Tried while the favourite still exists; after the owner's deletion, an error would prove
    // nothing about ownership.
    expect(await friend.get('member/delcollect', { cid: id })).toMatchObject({ type: 'error' })
    expect(await me.get('member/delcollect', { cid: id })).toMatchObject({ type: 'success' })
    expect((await me.get<CollectionList>('member/collection')).collections).toEqual([])
  })

  it('lose messages that were recalled', async () => {
    const { id, mid } = await keepMessage('说错了')
    // The sender recalls the message after it was kept. The favourite can still be opened, but its
    // source is empty and it can't be forwarded.
    await friend.post('dialog/cancelchat', { mid, recall: 'true' })
    expect((await me.get<CollectionDetail>('member/viewcollect', { cid: id })).source).toEqual({ id: 0 })
    expect(await me.post('dialog/collection', { fp: 'dialog', cid: 1, type: 'normal', id })).toMatchObject({ type: 'error' })
  })
})

it('teenager mode blocks everything that spends money or tickets, until it is switched off with its password', async () => {
  // Ordered before the mode is switched on, so that there is a real order whose payment can be
  // blocked and later completed.
  const tid = tidOf(await me.post('cutenumber/create', { buynumber: 'true', nid: 8 }))
  // The leading space is intended: the attempt with "a" further down must fail, which shows that
  // passwords aren't trimmed.
  await me.post('member/teenager', { password: ' a', enable: 1 })
  const asked: [string, object][] = [
    ['credit/pay', { tid, payment: 'balance', passport }],
    ['credit/submit', { tid, payment: 'wxpay' }],
    ['credit/combinedSubmit', { tid, payment: 'alipay', mode: 'webview', passport }],
    ['signin/signAutoPlace', {}],
    ['credit/recharge', { amount: 10 }],
    ['passcode/recharge', { passcode: 'ORVANE-0010' }],
    ['provider/allocate', { target_uid: 6, amount: 1, passport }],
    ['rewardad/exposurePay', { package_id: 1 }],
    ['operator/fudaiExchange', { fudai_amount: 1, request_id: 'a' }],
  ]
  // The route is part of the compared object, so a failure names the route that let the request
  // through.
  for (const [route, fields] of asked)
    expect({ route, ...await me.post(route, { ...fields }) }).toMatchObject({ route, message: '青少年模式已开启，暂不能使用该功能' })
  // Credit can still come in, but not go out.
  move(app.data, { account: 'credit2', to: 4, cents: 1, remark: '退款' })
  // Calls the ledger directly: the block also holds for bookings that don't come through one of
  // the routes above.
  expect(() => move(app.data, { account: 'credit2', from: 4, cents: 1, remark: '' })).toThrow('对方已开启青少年模式')
  expect(await me.post('member/teenager', { password: 'a', enable: 0 })).toMatchObject({ message: '独立密码不正确' })
  // The wrong password must leave the mode switched on.
  expect(await me.get('member/teenagerStatus')).toEqual({ enable: 1 })
  expect(await me.post('member/teenager', { password: ' a', enable: 0 })).toMatchObject({ type: 'success' })
  // The blocked attempts haven't used up the order, so it can still be paid.
  expect(await pay(tid)).toMatchObject({ type: 'success' })
})

// An undefined address means that saving was refused and the list stayed empty. This relies on
// member 4 having no links at the start.
it.each([
  ['https://shop.example/?a=1', 'https://shop.example/?a=1'],
  ['13800000004', 'tel:13800000004'],
  ['member/index?mid=1', 'member/index?mid=1'],
  ['javascript:alert(1)', undefined],
  ['core::logout', undefined],
])('an own link to %s opens %s', async (url, pageUrl) => {
  await me.post('member/page', { pid: 0, data: { name: '链接', url }, savePage: 'true' })
  const { pages } = await me.get<{ pages: { pageUrl: string }[] }>('member/page')
  expect(pages[0]?.pageUrl).toBe(pageUrl)
})

// Member 3 owns a shop and member 2 doesn't, so the link that member 2 marks for the menu must not
// appear.
it('shows the links of shops as a menu in their chats, not those of other members', async () => {
  const menuOf = async (cid: number) => (await me.get<DialogReply>('dialog', { cid, type: 'normal' })).customMenus.map(({ name }) => name)
  await friend.post('member/page', { pid: 0, data: { name: '链接', url: 'https://a.example/', ismenu: 1 }, savePage: 'true' })
  expect([await menuOf(3), await menuOf(2)]).toEqual([['转角咖啡'], []])
})

it('hides a new web link from others until it is reviewed', async () => {
  const menu = async () => (await me.get<DialogReply>('dialog', { cid: 3, type: 'normal' })).customMenus.length
  // The shop has a menu entry from the start, so the test compares with this count instead of with
  // zero.
  const before = await menu()
  const amy = phone(app, 3)
  await amy.post('member/page', { pid: 0, data: { name: '外卖', url: 'https://a.example/', ismenu: 1 }, savePage: 'true' })
  // The new link is saved but still waits for approval, so the menu stays as it was.
  expect(await menu()).toBe(before)
  // Approves by writing the status directly, in place of an administrator; the link then adds one
  // entry.
  app.data.change(linkPages, { uid: 3 }, { status: 1 })
  expect(await menu()).toBe(before + 1)
})

/*
 * Moves money through the pages of the app and compares the outcome in the chats with that in the
 * server's data. Orders are made directly in the data and reach the phone through `openCashier`;
 * other pages are opened through the address with `open`. The last two tests let the server carry
 * out a request but drop its answer, so the phone can't know whether the money has moved. Stored
 * amounts are in hundredths.
 */
import type { Page } from '@playwright/test'
import { balanceOf } from '../server/data/accounts'
import { orders } from '../server/data/orders'
import { createOrder } from '../server/money/orders'
import { Dialect } from '../server/site/dialect'
import { onTop } from '../src/core/openModes'
import { expect, setFault, type Site, toast, test } from './fixtures'

const chat = (page: Page) => page.locator('.page-top').getByRole('log')

/**
 * Changing only the hash keeps the running app and its state. It works because `member` returns
 * only after the app has started.
 */
const open = (page: Page, address: string) => page.evaluate((to) => { location.hash = to }, `#/${address}`)

/** Opens the cashier for member 2 as a link of the server does, since no link from outside can. */
async function openCashier(site: Site, tid: string) {
  // `member` waits for the home page but not for the phone's connection to the server, so that is
  // awaited here.
  await expect.poll(() => site.data.isOnline(2)).toBe(true)
  site.data.push(2, { type: 'redirect', page: 'credit/pay', data: { tid }, mode: onTop })
}

async function enterPayPassword(page: Page) {
  // Taps one key per digit, in order. The first tap waits for the dialog, so callers needn't do
  // so.
  for (const digit of '135246')
    await page.getByRole('dialog', { name: '请输入支付密码' }).getByRole('button', { name: digit, exact: true }).tap()
}

test('a friend pays an order, and both chats show it as paid', async ({ member, site }) => {
  const { tid } = createOrder(site.data, { uid: 2, kind: 'upgradevip', goods: { groupid: 2 }, title: 'VIP会员', cents: 6600 })
  const [chen, bei] = await Promise.all([member(2), member(4)])

  await openCashier(site, tid)
  await chen.getByRole('radio', { name: '好友代付' }).tap()
  // The sample numbers end in the uid, so this is member 4, whose phone is open as `bei`.
  await chen.getByLabel('好友的手机号').fill('13800000004')
  await chen.getByRole('button', { name: '发送', exact: true }).tap()
  await expect(toast(chen)).toHaveText('已发送待付款卡片给好友')
  await open(chen, 'page-dialog/index?cid=4&type=normal')

  await bei.getByText('[待付款订单]').tap()
  await chat(bei).getByText('去付款', { exact: true }).tap()
  await expect(bei.getByText('您正在为 陈默 代付')).toBeVisible()
  await bei.getByRole('button', { name: '立即支付' }).tap()
  await enterPayPassword(bei)

  await expect(chat(bei).getByText('已付款')).toBeVisible()
  // Chen's chat was open before Bei paid, so its card has to change in place.
  await expect(chat(chen).getByText('已付款')).toBeVisible()
})

test('an upgrade is paid on a web page, whatever text releases the reserved points', async ({ member, site }) => {
  const { tid } = createOrder(site.data, { uid: 2, kind: 'upgradevip', goods: { groupid: 2 }, title: 'VIP会员', cents: 6600 })
  // Set before the phone opens, so that it is in place for the first call of this route.
  setFault(site, 'credit/combinedRelease', { reply: 'ok' })
  const chen = await member(2)
  await openCashier(site, tid)
  await chen.getByRole('radio', { name: '支付宝' }).tap()
  await chen.getByRole('button', { name: '立即支付' }).tap()
  await expect(chen.locator('.page-top iframe')).toBeVisible()
})

test('lucky-bag points sent in a chat appear there at once', async ({ member }) => {
  // Both members open the chat before the transfer, so the message has to appear in a conversation
  // that is already drawn.
  const [chen, amy] = await Promise.all([member(2), member(3)])
  await amy.getByText('陈默', { exact: true }).tap()
  await chen.getByText('Amy 周', { exact: true }).tap()
  await chen.getByRole('button', { name: '更多功能' }).tap()
  await chen.getByText('转账', { exact: true }).tap()

  await chen.getByRole('button', { name: '人气福袋' }).tap()
  await chen.getByLabel('转赠金额').fill('1.23')
  // The fee comes on top: 1.23 + 0.06 = 1.29 leaves the sender, and the receiver gets the full
  // 1.23.
  await expect(chen.getByText('你共扣 1.29人气福袋，手续费 0.06人气福袋，对方实收 1.23人气福袋')).toBeVisible()
  await chen.getByRole('button', { name: '立即转赠' }).tap()
  // The transfer page has a button of the same name, so the tap is limited to the cashier on top
  // of it.
  await chen.locator('.page-top[data-path="page-credit/pay"]').getByRole('button', { name: '立即转赠' }).tap()
  await enterPayPassword(chen)

  await expect(chat(amy).getByText('1.23人气福袋')).toBeVisible()
  await expect(chat(chen).getByText('1.23人气福袋')).toBeVisible()
})

test('two taps on a transfer make one order', async ({ member, site }) => {
  const chen = await member(2)
  const before = site.data.count(orders, { uid: 2 })
  await open(chen, 'page-credit/transfer?uid=3')
  await chen.getByLabel('转赠金额').fill('3')
  const button = chen.getByRole('button', { name: '立即转赠' })
  // Measured before the first tap, as the second one needs bare coordinates: a locator would wait
  // until the button can be tapped again.
  const { x, y, width } = (await button.boundingBox())!
  await button.tap()
  await expect(toast(chen)).toHaveText('即将进入支付...')
  await chen.touchscreen.tap(x + width / 2, y + 10)

  // The cashier shows that the order has been made; counting earlier could miss it.
  await expect(chen.getByRole('button', { name: '立即支付' })).toBeVisible()
  expect(site.data.count(orders, { uid: 2 })).toBe(before + 1)
})

test('a withdrawal whose answer is lost is not sent again without a question', async ({ member, site }) => {
  const bei = await member(4)
  const commission = () => balanceOf(site.data, 4, 'credit3')
  const before = commission()
  await open(bei, 'page-credit/commission')
  await bei.getByLabel('提现金额').fill('100')
  // Not a broken connection, after which the browser itself may send the request again.
  await bei.route(/credit\.commission/, async (route) => {
    // The server carries out the withdrawal here; `abort` then keeps the answer from the page.
    // With `times: 1` later requests pass normally.
    await route.fetch()
    await route.abort()
  }, { times: 1 })

  // The question appears in both situations: after a lost answer, and before the same withdrawal
  // would be sent again. `answer` names the button that closes it.
  async function withdraw(answer: string) {
    await bei.getByRole('button', { name: '提交申请' }).tap()
    await enterPayPassword(bei)
    await bei.getByRole('dialog').filter({ hasText: '可能已经成功' }).getByRole('button', { name: answer }).tap()
  }

  await withdraw('知道了')
  // The page shows the balance after the deduction, although the answer was lost.
  await expect(bei.getByRole('button', { name: '可提现佣金' })).toContainText('412.50')
  // Cancelling sends nothing, so just one withdrawal of 100.00, or 10_000, has been booked.
  await withdraw('取消')
  expect(commission()).toBe(before - 10_000)

  await bei.goBack()
  // Staying on the page must not forget the unanswered attempt: the next submission still has to
  // ask.
  await bei.getByRole('button', { name: '继续编辑' }).tap()

  await withdraw('再次提交')
  await expect(toast(bei)).toHaveText('已提现到余额')
  // Only our own server recognises the repetition.
  expect(commission()).toBe(before - (site.app.use(Dialect).has('strict') ? 20_000 : 10_000))
})

test('an exchange whose answer is lost is repeated only after a question, and then really happens once others followed', async ({ member, site }) => {
  const bei = await member(4)
  const points = () => balanceOf(site.data, 4, 'network_points') / 100
  const before = points()
  await open(bei, 'page-operator/fudai-exchange')
  await bei.route(/r=operator\.fudaiExchange&/, async (route) => {
    await route.fetch()
    await route.abort()
  }, { times: 1 })

  async function exchange(amount: number) {
    await bei.getByLabel('兑换数量').fill(String(amount))
    await bei.getByRole('button', { name: '兑换到余额' }).tap()
  }

  // The first 10 points are booked, but their answer is lost.
  await exchange(10)
  await bei.getByRole('button', { name: '知道了' }).tap()
  // A different amount isn't taken for a repetition and goes through without a question: 10 + 20 =
  // 30.
  await exchange(20)
  await expect.poll(points).toBe(before - 30)
  // The field is emptied after a success. Waiting for that keeps it from wiping the next amount.
  await expect(bei.getByLabel('兑换数量')).toHaveValue('')
  // This equals the unanswered exchange, so the app asks even though another one came between.
  // Once confirmed it is booked anew: 30 + 10 = 40.
  await exchange(10)
  await bei.getByRole('button', { name: '再次提交' }).tap()
  await expect.poll(points).toBe(before - 40)
})

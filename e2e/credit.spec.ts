import type { Page } from '@playwright/test'
import { createOrder } from '../server/orders'
import { expect, test } from './fixtures'

const chat = (page: Page) => page.locator('.page-top').getByRole('log')

const open = (page: Page, address: string) => page.evaluate((to) => { location.hash = to }, `#/${address}`)

test('a friend pays, and the cards of both say so', async ({ member, site }) => {
  const { tid } = createOrder(site.data, { uid: 2, kind: 'upgradevip', goods: { groupid: 2 }, title: 'VIP会员', cents: 6600 })
  const [chen, bei] = await Promise.all([member(2), member(4)])

  await open(chen, `page-credit/pay?tid=${tid}`)
  await chen.getByRole('radio', { name: '好友代付' }).tap()
  await chen.getByLabel('好友的手机号').fill('13800000004')
  await chen.getByRole('button', { name: '发送', exact: true }).tap()
  await expect(chen.getByText('已发送待付款卡片给好友')).toBeVisible()
  await open(chen, 'page-dialog/index?cid=4&type=normal')

  await bei.getByText('[待付款订单]').tap()
  await chat(bei).getByText('去付款', { exact: true }).tap()
  await expect(bei.getByText('您正在为 陈默 代付')).toBeVisible()
  await bei.getByRole('button', { name: '立即支付' }).tap()
  for (const digit of '135246')
    await bei.getByRole('dialog', { name: '请输入支付密码' }).getByRole('button', { name: digit, exact: true }).tap()

  await expect(chat(bei).getByText('已付款')).toBeVisible()
  await expect(chat(chen).getByText('已付款')).toBeVisible()
})

/*
 * Tests the home page's list of chats and its unread badge against the server's data: as messages
 * arrive, without a server, and after a change of member. Messages are written directly on the
 * server, which leaves the page to find out about them. Faults in the list's request hold back or
 * refuse the data, so that what is on the page must come from storage.
 */
import type { Page } from '@playwright/test'
import { sessions } from '../server/data/sessions'
import { expect, signInWithPassword, test, setFault, write } from './fixtures'

/**
 * Found by its path and not as the top page, so it can be checked while another page covers it.
 */
const home = (page: Page) => page.locator('.page[data-path="pages/index/index"]')
const rows = (page: Page) => home(page).locator('[data-key]')
const badge = (page: Page) => home(page).getByRole('navigation').getByRole('button', { name: '消息' }).locator('.van-badge')
const editor = (page: Page) => page.locator('.page-top').getByRole('textbox', { name: '输入消息' })

test('a new message moves its row to the top and counts as unread until it is opened', async ({ member, site }) => {
  const lin = await member(1)
  await expect(badge(lin)).toHaveText('3')
  write(site, 4, 1, '风停了，出来走走？')
  await expect(rows(lin).first()).toContainText('风停了，出来走走？')
  await expect(badge(lin)).toHaveText('4')

  await rows(lin).first().tap()
  await expect(lin.locator('.page-top').getByRole('log')).toContainText('风停了，出来走走？')
  await lin.goBack()
  await expect(badge(lin)).toHaveText('3')
})

test('starts with stored data while the server is down, and updates it afterwards', async ({ member, site }) => {
  const lin = await member(1)
  await expect(rows(lin).first()).toBeVisible()
  await site.stop()
  await lin.reload()
  await expect(rows(lin).first()).toBeVisible()
  await expect(home(lin).getByText('网络连接不可用')).toBeVisible()

  // Written while the server is down, so no connection can announce it. The app has to fetch it
  // after reconnecting.
  write(site, 2, 1, '服务器回来了')
  await site.start()
  await expect(rows(lin).first()).toContainText('服务器回来了')
  await expect(home(lin).getByText('网络连接不可用')).toBeHidden()
})

test('the next member sees nothing of the previous one', async ({ member, site }) => {
  const phone = await member(1)
  await expect(rows(phone).first()).toBeVisible()
  await expect(badge(phone)).toHaveText('3')

  setFault(site, 'appmaindialogs', { reply: { message: '请重新登录', type: 'error' } })
  await phone.reload()
  await expect(phone.getByRole('button', { name: '立即体验' })).toBeVisible()
  await expect(rows(phone)).toHaveCount(0)

  // Holds the new member's list back for 3 s, so a row or badge seen meanwhile would be left over
  // from the previous member.
  setFault(site, 'appmaindialogs', { delay: 3000 })
  await signInWithPassword(phone, 5)
  await expect(home(phone).getByRole('navigation')).toBeVisible()
  await expect(rows(phone)).toHaveCount(0)
  await expect(badge(phone)).toHaveCount(0)
})

test('a tapped notification opens its chat, also when it starts the app', async ({ member, site }) => {
  const lin = await member(1)
  const chat = (cid: number) => ({ mode: 'privateChat', cid })
  // A notification can be sent to the phone only once the server has its client id.
  await expect.poll(() => site.data.find(sessions, { uid: 1 })?.clientid).toBeTruthy()
  await lin.request.post('/development/notifications', { data: { uid: 1, payload: chat(2) } })
  await expect(lin.locator('.page-top')).toContainText('陈默')
  await expect(editor(lin)).toBeVisible()

  // Here the address carries the payload, and the app starts with it.
  await lin.goto(`/?payload=${JSON.stringify(chat(3))}`)
  await expect(lin.locator('.page-top')).toContainText('Amy 周')
  await expect(editor(lin)).toBeVisible()
})

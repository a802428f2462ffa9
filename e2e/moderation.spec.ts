/*
 * Tests that a decision applies to the text the reviewer opened, not to whatever stands in its
 * place later. The reviewer's list is reloaded slowly, so a newer text arrives while the sheet is
 * open. A second member keeps the chat open and has to see the masked text without reloading.
 */
import type { Page } from '@playwright/test'
import { expect, openChat, test, setFault, write } from './fixtures'

async function pullDown(page: Page) {
  // Sends raw touches, since the gesture needs moves between start and end. The finger goes from
  // 200 to 460, 260 pixels down.
  const touch = await page.context().newCDPSession(page)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 180, y: 200 }] })
  for (const y of [230, 300, 380, 460])
    await touch.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [{ x: 180, y }] })
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('a reviewer masks the chosen text although a newer one has moved it, and the reader sees that at once', async ({ member, site }) => {
  const reader = await member(3)
  await openChat(reader, '陈默')
  write(site, 2, 3, '<p>中奖了，快来看</p>')

  const reviewer = await member(1)
  await reviewer.goto('/#/pages/detect/index')
  const texts = reviewer.locator('.page-top article')
  await expect(texts.first()).toContainText('中奖了')

  write(site, 2, 3, '<p>密码发你了</p>')
  // The delay of 2 s leaves time to open the sheet on the old first text before the pulled list
  // arrives.
  setFault(site, 'detect/text', { delay: 2000 })
  await pullDown(reviewer)
  await texts.first().getByRole('button', { name: '确认违规' }).tap()
  const sheet = reviewer.getByRole('dialog', { name: '确认内容违规' })
  await sheet.getByRole('textbox').fill('虚假信息')
  await expect(texts.first()).toContainText('密码发你了')
  setFault(site, 'detect/text')
  await sheet.getByRole('button', { name: '确定' }).tap()
  // The chosen text is now second, so the confirmation must have followed it there.
  await expect(texts.nth(1)).toContainText('已确认')

  const chat = reader.getByRole('log')
  await expect(chat).toContainText('**了，快来看')
  await expect(chat).toContainText('密码发你了')
})

/*
 * Cuts phones off from the server in several ways and checks what they show afterwards. `member`
 * opens a signed-in phone, while `write` puts a message into the site's data directly, so it works
 * even when no server is running. A stopped site starts again on the same port, which lets the
 * phones reconnect to the address they already have.
 */
import { expect, openChat, test, write } from './fixtures'

const sentences = Array.from({ length: 20 }, (_, i) => `第 ${i + 1} 句`)

test('messages sent while the phone was offline arrive once each', async ({ member, site }) => {
  const chen = await member(2)
  await chen.locator('[data-key]', { hasText: '林晓雨' }).tap()
  const log = chen.locator('.page-top').getByRole('log')
  write(site, 1, 2, '在吗？')
  await expect(log).toContainText('在吗？')

  await chen.context().setOffline(true)
  await site.stop()
  // The data belong to the app object, which outlives the HTTP server, so these messages are still
  // there after the start.
  sentences.forEach(sentence => write(site, 1, 2, sentence))
  await site.start()
  await chen.context().setOffline(false)
  // An array makes `toHaveText` compare number and order, so a repeated, lost or swapped sentence
  // fails.
  await expect(log.getByText(/^第 \d+ 句$/)).toHaveText(sentences)

  write(site, 1, 2, '都看到了？')
  await expect(log.getByText('都看到了？')).toHaveCount(1)
})

test('texts written while the server restarts are sent afterwards, in their order', async ({ member, site }) => {
  const lin = await member(1)
  await openChat(lin, '陈默')
  const page = lin.locator('.page-top')
  await site.stop()
  const texts = ['一', '二', '三', '四', '五', '六'].map(number => `重启${number}`)
  for (const text of texts) {
    await page.getByRole('textbox', { name: '输入消息' }).tap()
    await lin.keyboard.insertText(text)
    await page.getByRole('button', { name: '发送', exact: true }).tap()
  }
  await site.start()
  // Waits until all six texts carry their mark before the order is compared.
  await expect(page.getByText('未读')).toHaveCount(texts.length)
  await expect(page.getByRole('log').getByText(/^重启.$/)).toHaveText(texts)
  await expect(page.getByRole('button', { name: '重新发送' })).toHaveCount(0)
})

test('a sign-in on another phone ends the session on the first', async ({ member, site }) => {
  const first = await member(1)
  const second = await member(1)
  await expect(first.getByRole('dialog')).toContainText('您的账号已在其它设备登录，请重新登录')
  // The list has one entry per connection: with both phones still connected it would be [1, 1].
  await expect.poll(() => [...site.data.outbox.connections].map(connection => connection.uid)).toEqual([1])

  write(site, 2, 1, '换手机了？')
  await expect(second.locator('[data-key]').first()).toContainText('换手机了？')
  await expect(first.getByText('换手机了？')).toHaveCount(0)
})

test('a member signs out without a network, also on a phone that never opened the settings', async ({ member }) => {
  const lin = await member(1)
  // Lets the running requests finish first, since the settings page must then open without a
  // network.
  await lin.waitForLoadState('networkidle')
  await lin.context().setOffline(true)
  await lin.getByRole('button', { name: /我的$/ }).tap()
  await lin.getByText('设置', { exact: true }).tap()
  await lin.getByRole('button', { name: '退出当前账号' }).tap()
  await lin.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect(lin.locator('.page-top')).toHaveAttribute('data-path', 'pages/auth/index')
})

/*
 * Checks that the app recovers by itself when its connections carry nothing any more. Phones
 * opened with `line.url` reach the site through the line, which a test can make swallow their
 * traffic, while `write` and pushes act on the server itself. The last test needs no line: it
 * delays one route instead.
 */
import type { Page } from '@playwright/test'
import { onTop } from '../src/core/openModes'
import { expect, openChat, setFault, type Site, test, write } from './fixtures'

/** The app would come back by itself only after a minute or more if it waited for the dead connections. */
const soon = { timeout: 25_000 }

const top = (page: Page) => page.locator('.page-top')
const log = (page: Page) => top(page).getByRole('log')
/**
 * Finds the messages that are still on their way, by the start of their temporary id.
 */
const isSending = (page: Page) => log(page).locator('[id^=messagetemp]')

async function open(site: Site, uid: number, page: string, data = {}) {
  await expect.poll(() => site.data.isOnline(uid)).toBe(true)
  site.data.push(uid, { type: 'redirect', page, data, mode: onTop })
}

// Calls that fail on a dead connection are logged as errors, and the fixture would fail the test
// for them. It is new for each test, so each has to allow them.
test.beforeEach(({ consoleErrors }) => consoleErrors.allow('CallFailed'))

test('texts and a picture arrive once each after all connections have died', async ({ member, line, site }) => {
  const chen = await member(2, line.url)
  await openChat(chen, '林晓雨')
  await chen.getByRole('button', { name: '更多功能' }).tap()
  // The wait for the chooser begins before the tap, since the event could otherwise pass
  // unnoticed.
  const [chooser] = await Promise.all([chen.waitForEvent('filechooser'), top(chen).getByText('图片', { exact: true }).tap()])
  await chooser.setFiles('server/static/bg_album.jpg')
  // Counted before sending, so that one more at the end means exactly one new picture.
  const pictures = await log(chen).locator('.image').count()

  // From here a message to the phone, a picture and a text from it all meet dead connections.
  line.swallow()
  write(site, 1, 2, '在电梯里？')
  await chen.getByRole('button', { name: '发送 1' }).tap()
  await chen.getByRole('textbox', { name: '输入消息' }).tap()
  await chen.keyboard.insertText('刚出来')
  await top(chen).getByRole('button', { name: '发送', exact: true }).tap()

  await expect(log(chen)).toContainText('在电梯里？', soon)
  await expect(isSending(chen)).toHaveCount(0, soon)
  // A text sent again after the recovery must not appear twice.
  await expect(log(chen).getByText('刚出来')).toHaveCount(1)
  await expect(log(chen).locator('.image')).toHaveCount(pictures + 1)
})

test('pictures on dead connections load by themselves and keep nothing else from loading', async ({ member, line, site }) => {
  const chen = await member(2, line.url)
  // The line dies just before the picture's request goes on, so the request itself runs into it.
  await chen.route(/\/samples\/pictures\//, async (route) => {
    if (!line.isDead && chen.url().includes('album')) {
      line.isDead = true
      line.swallow()
    }
    await route.continue()
  }, { times: 1 })
  await open(site, 2, 'album/index', { friend: 1 })
  await expect.poll(() => line.isDead).toBe(true)
  await chen.waitForTimeout(1000)
  line.isDead = false

  const picture = top(chen).locator('article img').first()
  // An image has a `naturalWidth` of 0 until it has loaded.
  await expect(picture).not.toHaveJSProperty('naturalWidth', 0, soon)
  await top(chen).getByRole('button', { name: '返回' }).tap()
  await openChat(chen, '林晓雨')
  await expect(log(chen)).toContainText('周六爬山')
})

test('a visitor signs in though the connections have died meanwhile', async ({ phone, line }) => {
  const page = await phone(`${line.url}/#/pages/auth/index?act=login&isagree=true`)
  await page.getByPlaceholder(/手机号/).fill('13800000002')
  await page.getByPlaceholder(/密码/).fill('orvane123')
  // The form is already loaded and filled, so signing in has to cope with the dead connections.
  line.swallow()
  await page.getByRole('button', { name: '登录', exact: true }).tap()
  await expect(top(page)).toHaveAttribute('data-path', 'pages/index/index', soon)
})

test('the loading mask of a page that hangs doesn\'t cover the page below it', async ({ member, site }) => {
  // The delay is far longer than the steps below, so the page is still loading when the phone goes
  // back.
  setFault(site, 'operator/bound', { delay: 60_000 })
  const chen = await member(2)
  await open(site, 2, 'operator/home')
  await expect(chen.locator('.mask')).toBeVisible()
  await chen.goBack()
  // A mask left over the home page would catch the tap on the row, so opening the chat is the
  // check.
  await openChat(chen, '林晓雨')
})

/*
 * Tests how the app behaves around its pages: starting, storing, following other tabs, going back
 * and reporting failures. The tests change the server while the app runs, with faults, site
 * settings and pushed messages, so the order of those changes and the taps is part of what they
 * check. Where storage matters, they read or lock the app's IndexedDB database directly. Listeners
 * that count requests are attached before the load they are meant to count.
 */
import type { Page } from '@playwright/test'
import { changeSite } from '../server/data/site'
import { expect, openChat, setFault, signInWithPassword, test, toast } from './fixtures'

const top = (page: Page) => page.locator('.page-top')

/** All stored values by key. */
function stored(page: Page) {
  // Both reads run in one transaction and return their results in key order, so the same index in
  // both lists belongs to one entry. The requests finish in the order they were made, so the keys
  // are ready when the texts arrive.
  return page.evaluate(() => new Promise<Record<string, string>>((resolve, reject) => {
    const opening = indexedDB.open('app-storage')
    opening.onerror = () => reject(opening.error)
    opening.onsuccess = () => {
      const values = opening.result.transaction('values').objectStore('values')
      const keys = values.getAllKeys()
      const texts = values.getAll()
      texts.onsuccess = () => resolve(Object.fromEntries(keys.result.map((key, index) => [String(key), String(texts.result[index])])))
    }
  }))
}

test('requests the configuration once, and loads little script at the start', async ({ page }) => {
  let asked = 0
  // The counter goes up only when the address matches, and it runs on through the reload below.
  page.on('request', request => request.url().includes('r=appconfig') && asked++)
  await page.goto('/')
  await expect(top(page)).toBeVisible()
  // Adds up the sizes as transferred, before decompression. The limit is 150 * 1024 = 153600
  // bytes, and the check above zero keeps the test from passing when no script was found.
  const script = await page.evaluate(() => (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
    .filter(({ name }) => name.endsWith('.js'))
    .reduce((bytes, { encodedBodySize }) => bytes + encodedBodySize, 0))
  expect(script).toBeGreaterThan(0)
  expect(script).toBeLessThan(150 * 1024)

  // Waits for late requests before the reload and again after it, so a second request for the
  // configuration can't slip past the count.
  await page.waitForLoadState('networkidle')
  await page.reload()
  await expect(top(page)).toBeVisible()
  await page.waitForLoadState('networkidle')
  expect(asked).toBe(1)
})

test('can be installed on the home screen', async ({ page }) => {
  await page.goto('/')
  const phone = await page.context().newCDPSession(page)
  const { errors, data } = await phone.send('Page.getAppManifest')
  expect(errors).toEqual([])
  // Without a manifest the empty text fails to parse, which fails the test too.
  expect(JSON.parse(data ?? '')).toMatchObject({ display: 'standalone' })
  // This check also loads the icons. A browser window in private mode never installs apps.
  const { installabilityErrors } = await phone.send('Page.getInstallabilityErrors')
  expect(installabilityErrors.map(({ errorId }) => errorId).filter(id => id !== 'in-incognito')).toEqual([])
})

test('a tab that holds the storage delays the start of the others, which then have all they knew', async ({ member }) => {
  const lin = await member(1)
  const frozen = await lin.context().newPage()
  // This tab must have the app's origin, since IndexedDB databases are shared only within one
  // origin.
  await frozen.goto('/?closed')
  await frozen.evaluate(() => new Promise<void>((resolve) => {
    const opening = indexedDB.open('app-storage')
    opening.onsuccess = () => {
      const values = opening.result.transaction('values', 'readwrite').objectStore('values')
      // Each finished count starts the next one, so the transaction always has a pending request
      // and can't complete. As it may write, other transactions on the same store have to wait for
      // it.
      const hold = () => { values.count().onsuccess = hold }
      hold()
      resolve()
    }
  }))
  await lin.reload()
  await expect(lin.getByText('请关闭 Orvane 的其他标签页')).toBeVisible()
  // Closing the tab ends its transaction, which lets the waiting tab go on without another reload.
  await frozen.close()
  await expect(top(lin).getByText('陈默', { exact: true }).first()).toBeVisible()
})

test('other tabs follow a sign-in, and one that was frozen takes nothing from the new session', async ({ page, site }) => {
  const row = (tab: Page, name: string) => top(tab).locator('[data-key]').getByText(name, { exact: true })
  await page.goto('/')
  await top(page).getByText('立即体验').waitFor()
  const tab = await page.context().newPage()
  await signInWithPassword(tab, 1)
  await expect(row(page, '陈默')).toBeVisible()

  const freezer = await page.context().newCDPSession(page)
  // The listener is in place before the pause is requested, or the event could be missed.
  const frozen = new Promise<unknown>(resolve => freezer.once('Debugger.paused', resolve))
  await freezer.send('Debugger.enable')
  await freezer.send('Debugger.pause')
  // The pause takes effect at the next script that runs, and this call supplies one. It is not
  // awaited, because it can't finish while the page is paused.
  void page.evaluate(() => 0)
  await frozen
  await top(tab).getByRole('button', { name: /我的$/ }).tap()
  await top(tab).getByText('设置', { exact: true }).tap()
  await top(tab).getByRole('button', { name: '退出当前账号' }).tap()
  await tab.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await top(tab).getByPlaceholder(/手机号/).waitFor()
  // Leaving the app here makes the next sign-in start with a newly loaded page.
  await tab.goto('about:blank')
  await signInWithPassword(tab, 2)
  // The broken request keeps the message unsent, so it stays in the storage, where the frozen tab
  // could spoil it after waking.
  setFault(site, 'dialog/postchat', { broken: true })
  await openChat(tab, '林晓雨')
  await top(tab).getByRole('textbox', { name: '输入消息' }).tap()
  await tab.keyboard.insertText('等一等')
  await top(tab).getByRole('button', { name: '发送', exact: true }).tap()
  // Counts the stored values that hold both the text and a time of writing. It is polled at first
  // because the message is stored some time after the tap.
  const waiting = async () => Object.values(await stored(tab)).filter(text => text.includes('等一等') && text.includes('writtenAt')).length
  await expect.poll(waiting).toBe(1)

  // This wakes the frozen tab, which only now gets to handle the sign-out and the sign-in that
  // happened meanwhile.
  await freezer.send('Debugger.disable')
  await expect(row(page, '林晓雨')).toBeVisible()
  // After a reload the tab has only the storage to start from, so this shows that the new session
  // is intact there as well.
  await page.reload()
  await expect(row(page, '林晓雨')).toBeVisible()
  expect(await waiting()).toBe(1)
})

test('a new release reloads the configuration once and leaves drafts alone', async ({ member, site }) => {
  const lin = await member(1)
  await top(lin).getByText('陈默', { exact: true }).first().tap()
  await top(lin).getByRole('textbox', { name: '输入消息' }).tap()
  await lin.keyboard.insertText('写到一半')
  await lin.goBack()
  await expect(top(lin).getByText('[草稿]')).toBeVisible()
  expect(Object.keys(await stored(lin))).toContain('zud_velmora_navigation_1')

  // Counting starts after the first load, so the one request expected below comes from the new
  // release.
  let asked = 0
  lin.on('request', request => request.url().includes('r=appconfig') && asked++)
  changeSite(site.data, { releasedate: 2 })
  await lin.reload()
  await expect(top(lin).getByText('陈默', { exact: true }).first()).toBeVisible()
  // Accepts the value as a number or as text: both "releasedate":2 and "releasedate":"2" match.
  // The page can be visible before the new value is stored, hence the polling.
  await expect.poll(async () => (await stored(lin))['_zud_velmora_system_session__1']).toMatch(/"releasedate":"?2/)
  await lin.waitForLoadState('networkidle')
  expect(asked).toBe(1)
  expect(Object.keys(await stored(lin))).toContain('footMainNavs')

  await top(lin).getByText('陈默', { exact: true }).first().tap()
  await expect(top(lin).getByRole('textbox', { name: '输入消息' })).toHaveText('写到一半')
})

test('a closed site shows a notice at the start, until it is open again', async ({ page, site }) => {
  const start = page.getByRole('button', { name: '立即体验' })
  await page.goto('/')
  await expect(start).toBeVisible()
  changeSite(site.data, { closesystem: true })
  await page.reload()
  const notice = page.getByRole('dialog')
  // The setting changes before the tap, as the tap makes the app check again. In the first round
  // it becomes !false = true, so the notice has to come back. In the second it becomes !true =
  // false, and the start page appears.
  for (const isOpen of [false, true]) {
    await expect(notice).toContainText('系统维护通知')
    changeSite(site.data, { closesystem: !isOpen })
    await notice.getByRole('button', { name: '确定' }).tap()
  }
  await expect(start).toBeVisible()
  await expect(notice).toBeHidden()
})

test('closing the app ends its connection, and reopening it keeps the member signed in', async ({ member, site }) => {
  const lin = await member(1)
  // The connection is made on its own time, so the server is polled. Without this step the later
  // check for false could pass for a member who had not been connected yet.
  await expect.poll(() => site.data.isOnline(1)).toBe(true)
  await lin.goto('/#/page-member/setting')
  await lin.getByRole('button', { name: '关闭Orvane' }).tap()
  await lin.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect(lin.getByRole('heading')).toHaveText('Orvane已关闭')
  await expect.poll(() => site.data.isOnline(1)).toBe(false)
  await lin.getByRole('button', { name: '重新打开' }).tap()
  await expect(top(lin).getByText('陈默', { exact: true }).first()).toBeVisible()
})

test('the browser’s back button goes back in the app, and home stays home', async ({ member, site }) => {
  const lin = await member(1)
  const path = (page: string) => expect(top(lin)).toHaveAttribute('data-path', page)
  await top(lin).getByText('Amy 周', { exact: true }).first().tap()
  const messages = top(lin).getByRole('log').locator('[id^=message]')
  await expect(messages.last()).toBeInViewport()
  // Takes the 20th message from the end and finds it by its id from now on, so the locator stays
  // on this message even if others are added.
  const row = lin.locator(`#${await messages.nth(-20).getAttribute('id')}`)
  await row.evaluate(element => element.scrollIntoView())
  // Only the vertical position, since the page may still be sliding in.
  const place = (await row.boundingBox())?.y
  site.data.push(1, { type: 'redirect', page: 'web/index', data: { url: encodeURIComponent(`${site.url}/addons/velmora/static/privacy.html`) } })
  await path('pages/web/index')

  await lin.goBack()
  await path('page-dialog/index')
  // The same height as before shows that the chat kept its scroll position under the web page.
  expect((await row.boundingBox())?.y).toBe(place)
  await lin.goBack()
  await path('pages/index/index')
  // Already at home, going back once more must not leave the app.
  await lin.goBack()
  await path('pages/index/index')
})

test('a failed request shows a message, and the next one works', async ({ member, site }) => {
  const lin = await member(1)
  await top(lin).locator('[data-key=normal3]').hover()
  // The button stays down until the menu appears, which makes this a long press whatever its
  // required length.
  await lin.mouse.down()
  const pin = lin.getByRole('button', { name: '置顶', exact: true })
  await pin.waitFor()
  await lin.mouse.up()
  setFault(site, 'dialog/settop', { broken: true })
  await pin.tap()
  await expect(toast(lin)).toHaveText('网络链接失败')
  // Without settings the call takes the fault away, so the second tap on the same button gets
  // through.
  setFault(site, 'dialog/settop')
  await pin.tap()
  await expect(pin).toBeHidden()
  await expect(top(lin).locator('[data-key]').first()).toHaveAttribute('data-key', 'normal3')
})

test('a slow action pulses where it was tapped, unless the page shows that it is loading', async ({ member, site }) => {
  const lin = await member(1)
  // Recognises the pulse by an animation that runs back and forth.
  const pulsing = () => lin.evaluate(() => document.getAnimations().some(({ effect }) => effect?.getTiming().direction === 'alternate'))
  await lin.evaluate(() => { location.hash = '#/page-group/index' })
  setFault(site, 'group', { delay: 2000 })
  await top(lin).getByText('摄影', { exact: true }).tap()
  // That something does not appear can't be polled for, as the check would pass at once. One
  // second gives the pulse time to start and still lies within the delay of 2 s.
  await lin.waitForTimeout(1000)
  expect(await pulsing()).toBe(false)

  await lin.evaluate(() => { location.hash = '#/page-album/index' })
  setFault(site, 'album/praise', { delay: 2000 })
  const like = top(lin).getByRole('button', { name: '赞' }).first()
  await like.tap()
  await expect.poll(pulsing).toBe(true)
  await expect(like).toHaveAttribute('aria-pressed', 'true')
  // The button changes when the reply arrives, and the pulse must be gone by then.
  expect(await pulsing()).toBe(false)
})

test('a page that is refused can be left at once, although its message is still shown', async ({ member, site }) => {
  const lin = await member(1)
  // 5 s to read
  const message = '没'.repeat(31)
  setFault(site, 'credit/recharge', { reply: { message, type: 'error', redirect: '' } })
  await lin.evaluate(() => { location.hash = '#/page-credit/recharge' })
  await expect(toast(lin)).toHaveText(message)
  // The two limits add up to 3 + 1.5 = 4.5 s, less than the 5 s of the message. Leaving the page
  // therefore can't pass by waiting for the message to go.
  await top(lin).getByRole('button', { name: '返回' }).tap({ timeout: 3000 })
  await expect(top(lin)).toHaveAttribute('data-path', 'pages/index/index', { timeout: 1500 })
})

test.describe('on a wide window', () => {
  test.use({ viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false })

  test('the app is in a phone-wide frame, and a long press works with the mouse', async ({ member }) => {
    const lin = await member(1)
    const frame = await lin.locator('#frame').boundingBox()
    // The frame is centred: (1280 - 480) / 2 = 400.
    expect(frame).toMatchObject({ x: 400, width: 480 })

    const row = await top(lin).getByText('陈默', { exact: true }).first().boundingBox()
    // The mouse takes window coordinates, so the press goes 5 pixels inside the corner of the
    // row's text.
    await lin.mouse.move(row!.x + 5, row!.y + 5)
    await lin.mouse.down()
    await expect(lin.getByRole('dialog')).toContainText('置顶')
    await lin.mouse.up()
    // Releasing the button after a long press must not count as a click that opens the chat.
    await expect(top(lin)).toHaveAttribute('data-path', 'pages/index/index')
  })
})

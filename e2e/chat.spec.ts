/*
 * Tests the chat from the editor to the server and on to other phones and tabs: delivery, read
 * marks, drafts, failed sends, stored pictures, markup, scrolling and focus. Most tests open a
 * chat with `openChat`, write with `say` and look at the rows within `log`. Faults are put into
 * the server with `setFault` or into the network with a route, and stay until the test takes them
 * back. Where a message could appear twice, the tests count rows and don't just look for one.
 */
import type { Page } from '@playwright/test'
import { expect, openChat, test, setFault, write } from './fixtures'

const editor = (page: Page) => page.locator('.page-top').getByRole('textbox', { name: '输入消息' })
const log = (page: Page) => page.locator('.page-top').getByRole('log')

/**
 * Inserts the whole text as one input without key presses, so a line break or markup in it
 * triggers no key handler.
 */
async function say(page: Page, text: string) {
  await editor(page).tap()
  await page.keyboard.insertText(text)
  await page.getByRole('button', { name: '发送', exact: true }).tap()
}

test('two members chat: messages and read marks arrive live', async ({ member }) => {
  const [lin, chen] = await Promise.all([member(1), member(2)])
  await openChat(lin, '陈默')
  await say(lin, '明天几点出发？')
  await expect(editor(lin)).toBeEmpty()
  await expect(editor(lin)).toBeFocused()
  // One message was sent, so there is one unread mark; it must vanish as soon as the other member
  // has the chat open, without a reload here.
  await expect(log(lin).getByText('未读')).toHaveCount(1)

  await openChat(chen, '林晓雨', '明天几点出发？')
  await expect(log(chen).getByText('明天几点出发？')).toBeInViewport()
  await expect(log(lin).getByText('未读')).toHaveCount(0)

  await say(chen, '八点，老地方')
  await expect(log(lin).getByText('八点，老地方')).toBeInViewport()
})

test('unsent text is there again after a reload', async ({ member }) => {
  const lin = await member(1)
  await openChat(lin, '陈默')
  await editor(lin).tap()
  await lin.keyboard.insertText('写到一半')
  await lin.keyboard.press('Enter')
  await lin.keyboard.insertText('<b>第二行</b>')
  await lin.getByRole('button', { name: '返回' }).last().tap()
  await lin.reload()
  await openChat(lin, '陈默')
  // Inner text turns the line break into `\n`, and finding the tags as text shows that the draft
  // came back as typed and not as bold markup.
  await expect(editor(lin)).toHaveText('写到一半\n<b>第二行</b>', { useInnerText: true })
})

test('a message that failed is sent again once', async ({ member, site }) => {
  const lin = await member(1)
  await openChat(lin, '陈默')
  setFault(site, 'dialog/postchat', { broken: true })
  await say(lin, '路上堵车')
  const again = lin.getByRole('button', { name: '重新发送' })
  await expect(again).toBeVisible()

  // Without a third argument the fault is gone, so the second attempt gets through.
  setFault(site, 'dialog/postchat')
  await again.tap()
  await expect(again).toBeHidden()
  await expect(log(lin).getByText('路上堵车')).toHaveCount(1)

  // The sender's count shows only their own page. The other member's chat shows whether the server
  // has stored the message once.
  const chen = await member(2)
  await openChat(chen, '林晓雨')
  await expect(log(chen).getByText('路上堵车')).toHaveCount(1)
})

test('another tab shows a message as sending until the result is known, and doesn\'t send it too', async ({ member, site }) => {
  const isPost = (url: URL) => url.searchParams.get('r') === 'dialog.postchat'
  const again = (page: Page) => page.getByRole('button', { name: '重新发送' })
  const lin = await member(1)
  // Each post that reaches the route puts its own release function here, so a call lets through
  // the post that is held at that time. Both messages of this test wait in this way.
  let letThrough = () => {}
  await lin.route(isPost, async (route) => {
    await new Promise<void>(go => letThrough = go)
    await route.continue()
  })
  await openChat(lin, '陈默')
  await say(lin, '两边都在')

  const tab = await lin.context().newPage()
  let posts = 0
  // Counts posts of the second tab alone. The route above belongs to the first page, so a post
  // from here would neither be held nor go unnoticed.
  tab.on('request', request => isPost(new URL(request.url())) && posts++)
  await tab.goto('/#/page-dialog/index?cid=2')
  await expect(log(tab).getByText('改好了，你再看一眼')).toBeVisible()
  await expect(log(tab).locator('.sending')).toHaveCount(1)
  letThrough()
  await expect(log(tab).getByText('未读')).toHaveCount(1)

  // The server will refuse the next message. Until the held post is let through, the result is
  // open, so the other tab must not offer to send it again yet.
  setFault(site, 'dialog/postchat', { reply: { type: 'error', message: '对方暂时不收消息' } })
  await say(lin, '这条不行')
  await expect(log(tab).getByText('这条不行')).toBeVisible()
  await expect(again(tab)).toHaveCount(0)
  letThrough()
  await expect(again(tab)).toHaveCount(1)
  await expect(log(tab).getByText('两边都在')).toHaveCount(1)
  expect(posts).toBe(0)
})

test('messages that were read in another tab don\'t count as unread, even if that tab is closed with the chat', async ({ member }) => {
  const lin = await member(1)
  const unread = lin.locator('[data-key=normal2]').getByLabel('条未读消息')
  await expect(unread).toBeVisible()
  const tab = await lin.context().newPage()
  // Starts listening before the navigation, so the answer can't be missed, and closes the tab only
  // once the server has answered the read mark.
  await Promise.all([tab.waitForResponse(/r=dialog\.setreader/), tab.goto('/#/page-dialog/index?cid=2')])
  await tab.close()
  await expect(unread).toBeHidden()
})

test('a waiting picture outlives a restart, and a sign-out leaves nothing of it or of another tab behind', async ({ member, site }) => {
  // Reads the keys of a store directly from IndexedDB, past the app, to show what really remains
  // on the device. It opens the database without a version, so it gets the existing one as it is.
  const storedKeys = (page: Page, database: string, store: string) => page.evaluate(([database, store]) => new Promise<IDBValidKey[]>((resolve) => {
    const opening = indexedDB.open(database)
    opening.onsuccess = () => {
      const reading = opening.result.transaction(store).objectStore(store).getAllKeys()
      reading.onsuccess = () => resolve(reading.result)
    }
  }), [database, store] as const)
  const lin = await member(1)
  // The upload is refused, so the picture stays on the phone as a failed message, which is the
  // state that has to outlive the restart.
  setFault(site, 'attach/upload', { reply: { type: 'error', message: '空间已满' } })
  await openChat(lin, '陈默')
  await lin.getByRole('button', { name: '更多功能' }).tap()
  const [chooser] = await Promise.all([lin.waitForEvent('filechooser'), lin.locator('.page-top').getByText('图片', { exact: true }).tap()])
  await chooser.setFiles('server/static/bg_album.jpg')
  await lin.getByRole('button', { name: '发送 1' }).tap()
  await lin.getByRole('button', { name: '重新发送' }).waitFor()

  // The blank page ends the running app, so the picture can only come back from storage.
  await lin.goto('about:blank')
  await lin.goto('/')
  await openChat(lin, '陈默', '[发送失败]')
  // An image that couldn't be loaded has a natural width of 0, so any other value shows that the
  // stored picture can still be drawn.
  await expect(log(lin).locator('[id^=messagetemp] .image img')).not.toHaveJSProperty('naturalWidth', 0)
  await lin.getByRole('button', { name: '返回' }).last().tap()

  const tab = await lin.context().newPage()
  // The group chat makes the second tab store a key of its own, which the sign-out in the first
  // tab has to remove as well.
  await tab.goto('/#/page-dialog/index?cid=101&type=group')
  await expect.poll(() => storedKeys(lin, 'app-storage', 'values')).toContainEqual(expect.stringContaining('groupnoticeview'))
  await tab.close()
  await lin.getByRole('button', { name: /我的$/ }).tap()
  await lin.getByText('设置', { exact: true }).tap()
  await lin.getByRole('button', { name: '退出当前账号' }).tap()
  await lin.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await expect.poll(() => storedKeys(lin, 'app-files', 'files')).toEqual([])
  // Other keys may stay; only the ones whose name contains one of these words have to be gone.
  await expect.poll(async () => (await storedKeys(lin, 'app-storage', 'values')).filter(key => /outbox|group|normal/.test(String(key)))).toEqual([])
})

test('markup is shown as typed, and is harmless when a manipulated app sends it', async ({ member }) => {
  const markup = '<img src=x onerror="document.title=\'harmed\'">'
  const [lin, chen] = await Promise.all([member(1), member(2)])
  await openChat(chen, '林晓雨')
  await openChat(lin, '陈默')
  await say(lin, markup)
  await expect(log(chen).getByText(markup)).toBeVisible()

  // Changes the request after the app has built it, so the server gets raw markup that the editor
  // would never send.
  await lin.route(/r=dialog\.postchat/, (route) => {
    const body = { ...route.request().postDataJSON(), message: `<p>后面有图${markup}</p>` }
    return route.continue({ postData: JSON.stringify(body) })
  })
  await say(lin, '无害')
  await expect(log(chen).getByText('后面有图')).toBeVisible()
  await expect(log(chen).locator('[onerror]')).toHaveCount(0)
  await expect(chen).not.toHaveTitle('harmed')
})

test('older messages load without a jump, and one tap leads back to the newest', async ({ member, site }) => {
  const lin = await member(1)
  await openChat(lin, 'Amy 周')
  const rows = log(lin).locator('[id^=message]')
  await expect(rows.last()).toBeInViewport()

  // Slows down the loading of older messages, so that the position of the first row can be
  // measured before they push in above it.
  setFault(site, 'dialog', { delay: 600 })
  const oldest = await rows.first().getAttribute('id')
  const first = lin.locator(`#${oldest}`)
  await first.evaluate(row => row.scrollIntoView())
  const before = await first.boundingBox()
  await expect(rows.first()).not.toHaveId(oldest!)
  // With 0 digits the two positions may differ by less than half a pixel.
  expect((await first.boundingBox())!.y).toBeCloseTo(before!.y, 0)

  // After an outage the rows come from the server again, around the reader.
  setFault(site, 'dialog')
  await site.stop()
  // The messages are written while the server is down, and what waits for member 1 is dropped
  // before it starts again, so the phone can't simply be handed the 40 events.
  for (let count = 1; count <= 40; count++)
    write(site, 3, 1, `第 ${count} 句`)
  site.data.outbox.clear(1)
  await site.start()
  await expect(lin.getByRole('button', { name: '查看最新消息' })).toContainText('40')
  // With -1 digits a shift of less than 5 pixels passes, ten times as much as above.
  expect((await first.boundingBox())!.y).toBeCloseTo(before!.y, -1)

  await lin.getByRole('button', { name: '查看最新消息' }).tap()
  await expect(log(lin).getByText('第 40 句')).toBeInViewport()
  // The rows now come from several loads that may overlap, so no id may occur twice.
  const ids = await rows.evaluateAll(all => all.map(row => row.id))
  expect(new Set(ids).size).toBe(ids.length)
})

test('two members exchange phone numbers, and both see them in their chat', async ({ member }) => {
  const [lin, bei] = await Promise.all([member(1), member(4)])
  await lin.locator('nav').getByText('通讯录').tap()
  await lin.locator('.contact', { hasText: '北岛的鱼' }).getByRole('button', { name: '请求互通电话' }).tap()
  await lin.locator('nav').getByText('消息').tap()
  await openChat(lin, '北岛的鱼')
  await openChat(bei, '林晓雨', '[请求交换电话]')

  await log(bei).getByRole('button', { name: '同意', exact: true }).tap()
  await expect(log(bei).getByRole('button', { name: '13800000001' })).toBeVisible()
  await expect(log(lin).getByRole('button', { name: '13800000004' })).toBeVisible()
  for (const phone of [lin, bei])
    await expect(log(phone).getByText('已同意交换电话')).toBeVisible()
})

// In Chromium only a mouse takes the selection out of the editor, as a finger does on an iPhone.
test.describe('with a mouse', () => {
  test.use({ isMobile: false, hasTouch: false })

  test('typing goes on at the caret after a reply has taken the focus away', async ({ member }) => {
    const lin = await member(1)
    await lin.getByText('春风里邻居互助群').click()
    await editor(lin).pressSequentially('ab')
    await log(lin).getByText('下次有的话算我一个').hover()
    // Holds the button down until the menu appears, as a long press does.
    await lin.mouse.down()
    const reply = lin.getByText('回复', { exact: true })
    await reply.waitFor()
    await lin.mouse.up()
    await reply.click({ delay: 100 })
    await expect(editor(lin)).toBeFocused()
    await lin.keyboard.type('cd')
    // The mention goes in after `ab`, where the caret was, and `cd` follows it. Text at the start
    // or at the end of an emptied editor would show that the caret was lost.
    await expect(editor(lin)).toHaveText('ab @小满 cd')
  })
})

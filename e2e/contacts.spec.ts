/*
 * Checks the contacts in two forms: the list in which two members see each other come and go, and
 * the paged list that `contactsVirtualList` turns on. The paged tests change this setting before
 * they open the phone of member 41. They then steer the list by the index bar and judge it by
 * which rows lie in the viewport.
 */
import type { Page } from '@playwright/test'
import { changeSite } from '../server/data/site'
import { phone as phoneOf } from '../server/testing'
import { expect, test } from './fixtures'

const top = (page: Page) => page.locator('.page-top')
const friend = (page: Page, name: string) => page.locator('.contact', { hasText: name })
/**
 * Matches a part of the text, because the button also holds the number of waiting requests: it
 * reads '1通讯录' while there is one.
 */
const contacts = (page: Page) => page.locator('nav button', { hasText: '通讯录' })

test('an accepted friend is in both lists, until one member removes the other', async ({ member }) => {
  const [hu, chen] = await Promise.all([member(6), member(2)])
  // Chen's phone isn't reloaded from here on, so its list has to take up both the new friend and
  // the removal by itself.
  await contacts(chen).tap()
  await expect(friend(chen, 'Amy 周')).toBeVisible()

  await hu.goto('/#/pages/friend/apply?uid=2')
  await top(hu).getByLabel('申请理由').fill('车修好了，加个好友')
  await top(hu).getByText('申请添加对方为好友').tap()
  await expect(top(hu).getByText('等待对方验证')).toBeVisible()
  await expect(contacts(chen)).toHaveText('1通讯录')

  await top(chen).getByText('新的朋友').tap()
  await top(chen).getByText('车修好了，加个好友').tap()
  await top(chen).getByText('通过验证').tap()
  await expect(top(chen).getByText('通过验证')).toBeHidden()
  // The first step back leads to the list of requests, the second to the contacts.
  await chen.goBack()
  await expect(top(chen).getByText('已添加')).toBeVisible()
  await chen.goBack()
  await expect(friend(chen, '老胡修车')).toBeVisible()
  await expect(contacts(chen)).toHaveText('通讯录')

  await hu.goto('/')
  await contacts(hu).tap()
  await friend(hu, '陈默').getByText('陈默').tap()
  await top(hu).getByText('更多', { exact: true }).tap()
  await top(hu).getByText('移出通讯录').tap()
  await hu.getByRole('button', { name: '确定' }).tap()
  await expect(friend(chen, '老胡修车')).toBeHidden()
  // An empty list would also pass the line above; this row shows that only one friend has gone.
  await expect(friend(chen, 'Amy 周')).toBeVisible()
})

/** The stored scroll position of the paged contacts. */
const storedPosition = () => new Promise<string>((resolve) => {
  // The function runs inside the browser page, so it can't use anything from the surrounding
  // module.
  const opening = indexedDB.open('app-storage')
  opening.onsuccess = () => {
    const reading = opening.result.transaction('values').objectStore('values').get('VelmoraContactsV2:manifest:41')
    // Before anything is stored this gives the text 'undefined', which the poll below doesn't
    // match, so it reads again.
    reading.onsuccess = () => resolve(String(reading.result))
    // Closing may come before the result, because a database lets its running transactions finish
    // first.
    opening.result.close()
  }
})

test('a paged list follows the finger on the index bar, and opens offline at the same position', async ({ member, site }) => {
  changeSite(site.data, { contactsVirtualList: true })
  const page = await member(41)
  const letter = (name: string) => page.locator('.side li').getByText(name, { exact: true })
  const first = (name: string) => page.locator('.rows section', { has: page.getByRole('heading', { name, exact: true }) }).locator('.contact').first()
  await contacts(page).tap()
  await letter('D').hover()
  await page.mouse.down()
  // The button stays pressed, so the list has to follow each step and not just the release. The
  // way goes down from D to L and Z, then back up to M.
  for (const name of ['L', 'Z', 'M']) {
    await letter(name).hover()
    await expect(first(name)).toBeInViewport()
  }
  await page.mouse.up()

  // The reload can only restore what has been written, so the test waits for the stored letter.
  await expect.poll(() => page.evaluate(storedPosition)).toContain('"activeLetter":"M"')
  const place = await first('M').boundingBox()
  await page.context().setOffline(true)
  await expect(page.locator('.letters').getByText('网络连接不可用')).toBeAttached()
  // The offline notice above the list doesn't move the rows.
  expect(await first('M').boundingBox()).toEqual(place)
  // Without a network the app starts from its service worker, for which `member` has waited, and
  // takes the position from the database.
  await page.reload()
  await contacts(page).tap()
  await expect(first('M')).toBeInViewport()
  await page.context().setOffline(false)
  await expect(page.getByText('连接中')).toBeHidden()

  // Another member changes the nickname through a call to the server, without a second browser.
  // The new name belongs under A, far above the rows at M.
  await phoneOf(site.app, 1001).post('member.account', { setkey: 'nickname', setvalue: '阿阿阿' })
  await letter('A').tap()
  // A new row above the visible ones doesn't move them.
  await expect(friend(page, '阿阿阿')).toBeVisible()
})

test('a letter that is chosen while the list still rolls is shown from its start', async ({ member, site }) => {
  changeSite(site.data, { contactsVirtualList: true })
  const page = await member(41)
  await contacts(page).tap()
  const letter = page.locator('.side li').getByText('M', { exact: true })
  await letter.hover()
  // Raw touch events need the DevTools protocol, which exists only in Chromium.
  const input = await page.context().newCDPSession(page)
  // The times are given, so that a slow machine flings as fast as any other.
  const start = Date.now() / 1000
  // The finger starts at y = 700 and moves to 600, 500, 400 and 300, one step every 16 ms, then
  // lifts at 80 ms. The protocol wants an empty list of points for `touchEnd`.
  for (const [step, type] of (['touchStart', 'touchMove', 'touchMove', 'touchMove', 'touchMove', 'touchEnd'] as const).entries())
    await input.send('Input.dispatchTouchEvent', { type, timestamp: start + step * 0.016, touchPoints: type === 'touchEnd' ? [] : [{ x: 150, y: 700 - step * 100 }] })
  // The mouse has been resting on the letter since before the fling, so it can press at once while
  // the list still rolls.
  await page.mouse.down()
  await page.mouse.up()

  const section = page.locator('.rows section', { has: page.getByRole('heading', { name: 'M', exact: true }) })
  await expect(section.locator('.contact').first()).toBeInViewport()
  await expect(page.locator('.side .toast')).toBeHidden()
  // `clientTop` is the width of the upper border, so the distance counts from inside it. With the
  // scroller at 100, the section at 99 and a border of 1, it is 99 + 1 - 100 = 0.
  const distance = () => section.evaluate(element => element.getBoundingClientRect().top + element.clientTop - element.closest('.scroller')!.getBoundingClientRect().top)
  // With 0 digits `toBeCloseTo` accepts less than half a pixel. The poll gives the list time to
  // come to rest.
  await expect.poll(distance).toBeCloseTo(0, 0)
})

/*
 * Checks what a phone keeps when members take turns on it. Text size belongs to the member and
 * returns with them, while downloads last through a new release but not through a sign-out.
 * Signing out goes through the menu of the page in view, so a test must first be on a page that
 * has this menu.
 */
import type { Page } from '@playwright/test'
import { changeSite } from '../server/data/site'
import { expect, toast, signInWithPassword, test } from './fixtures'

const current = (page: Page) => page.locator('.page-top')
const textSize = (page: Page) => current(page).locator('.home')

async function openSettings(page: Page) {
  await current(page).getByRole('button', { name: '更多' }).tap()
  await page.getByRole('menuitem', { name: '设置' }).tap()
}

async function signOut(page: Page) {
  await openSettings(page)
  await current(page).getByRole('button', { name: '退出当前账号' }).tap()
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  await expect(page).toHaveURL(/pages\/auth\/index/)
}

test('each member of a phone has their own text size', async ({ member }) => {
  const phone = await member(1)
  await openSettings(phone)
  await current(phone).getByRole('button', { name: '大', exact: true }).tap()
  await expect(toast(phone)).toContainText('设置成功')
  // The menu used for signing out is on the page before the settings.
  await phone.goBack()
  await expect(textSize(phone)).toHaveClass(/page-text-xl/)

  await signOut(phone)
  await signInWithPassword(phone, 2)
  // The second member sees the medium size, so the first one's choice didn't spread.
  await expect(textSize(phone)).toHaveClass(/page-text-md/)

  await signOut(phone)
  await signInWithPassword(phone, 1)
  await expect(textSize(phone)).toHaveClass(/page-text-xl/)
})

test('downloads stay on the phone until their member signs out', async ({ member, site }) => {
  const phone = await member(1)
  // A locator searches anew at each use, so this one also works after the page changes below.
  const file = current(phone).getByText('site.html')
  await phone.goto(`/#/page-player/storage?url=${site.url}/addons/velmora/static/site.html`)
  await current(phone).getByRole('button', { name: '打开' }).waitFor()
  // The site now reports another release. The visit that follows lets the app react to it, and the
  // download must still be listed afterwards.
  changeSite(site.data, { releasedate: 2 })
  await phone.goto('/')
  await phone.waitForLoadState('networkidle')
  await phone.goto('/#/page-player/storage')
  await expect(file).toBeVisible()

  await phone.goto('/')
  await signOut(phone)
  await signInWithPassword(phone, 2)
  await phone.goto('/#/page-player/storage')
  await expect(current(phone).getByText('暂无下载记录')).toBeVisible()
})

import type { Page } from '@playwright/test'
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
  await phone.goBack()
  await expect(textSize(phone)).toHaveClass(/page-text-xl/)

  await signOut(phone)
  await signInWithPassword(phone, 2)
  await expect(textSize(phone)).toHaveClass(/page-text-md/)

  await signOut(phone)
  await signInWithPassword(phone, 1)
  await expect(textSize(phone)).toHaveClass(/page-text-xl/)
})

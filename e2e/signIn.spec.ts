/*
 * Signs existing members in by password, by code and after a reset, and checks what happens when a
 * second device takes over. The small helpers at the top find the fields of the sign-in page,
 * which the tests combine in different orders. Wrong input usually comes first, so that the
 * correct attempt also proves that the form is still usable. Codes are read from the running
 * server once the countdown shows that one was sent.
 */
import type { Page } from '@playwright/test'
import { changeSite } from '../server/data/site'
import { VerificationCodes } from '../server/signIn/verificationCodes'
import { expect, toast, test } from './fixtures'
import { solveSlider } from './slider'

const userName = (page: Page) => page.getByPlaceholder(/请输入账号/)
const password = (page: Page) => page.getByPlaceholder('请输入您的登录密码')
const submit = (page: Page) => page.getByRole('button', { name: '登录', exact: true }).click()
const agree = (page: Page) => page.locator('.page-top').getByRole('checkbox').click()
const loginPrompt = (page: Page) => page.getByRole('dialog').filter({ hasText: '其他方式登录' })

test('a visitor who taps a personal tab is back at that tab after the sign-in', async ({ page, site }) => {
  // Set before the first visit, so that the app starts with this setting.
  changeSite(site.data, { welcome: 'moment' })
  await page.goto('/')
  await page.getByRole('button', { name: '我的', exact: true }).click()
  await loginPrompt(page).getByText('其他方式登录').click()
  await userName(page).fill('chenmo88')
  await password(page).fill('orvane123')
  await submit(page)
  // Name and password are already right here; only the agreement is missing. The second attempt
  // needs no new input.
  await expect(toast(page)).toHaveText('请先同意用户注册协议')
  await agree(page)
  await submit(page)
  // The address names the tab that was tapped before the sign-in.
  await expect(page).toHaveURL(/pages\/index\/index\?nk=mine/)
  await expect(page.getByText('林晓雨').first()).toBeVisible()
})

test('a verification code signs in after one slider check; wrong input is kept', async ({ page, site }) => {
  await page.goto('/#/pages/auth/index')
  await userName(page).fill('13800000001')
  await agree(page)
  await password(page).fill('wrong')
  await submit(page)
  await expect(toast(page)).toHaveText('账号或密码错误')
  await expect(userName(page)).toHaveValue('13800000001')
  await expect(password(page)).toHaveValue('wrong')

  // Number and agreement carry over to the other form: neither is entered again.
  await page.getByText('验证码登录').click()
  await page.getByText('获取验证码').click()
  await solveSlider(page)
  await expect(page.getByText(/^\d+s$/)).toBeVisible()

  const code = page.getByPlaceholder('输入收到的验证码')
  const sent = site.app.use(VerificationCodes).latest()['+86 13800000001']!
  // A fixed wrong code could happen to be the right one. If 000000 was sent, 111111 is tried
  // instead.
  await code.fill(sent === '000000' ? '111111' : '000000')
  await submit(page)
  await expect(toast(page)).toHaveText('验证码错误或已失效')
  // One wrong attempt doesn't use up the code.
  await code.fill(sent)
  await submit(page)
  await expect(page.locator('.page-top[data-path="pages/index/index"]')).toBeVisible()

  // The reload shows that the session is stored, not just held by the open page.
  await page.reload()
  await expect(page.getByText('陈默').first()).toBeVisible()
})

test('a second sign-in ends the first session, with one prompt', async ({ member }) => {
  const first = await member(2)
  // Only the sign-in matters here, so the second page isn't kept.
  await member(2)
  await expect(loginPrompt(first)).toContainText('您的账号已在其它设备登录，请重新登录')
  await first.getByRole('button', { name: '拒绝' }).click()
  // A second prompt would cover the button.
  await first.getByRole('button', { name: '立即体验' }).tap()
  await expect(first.locator('.page-top')).toHaveAttribute('data-path', 'pages/auth/index')
})

test('a new password replaces the forgotten one', async ({ page, site }) => {
  await page.goto('/#/pages/auth/index?isagree=true')
  await userName(page).fill('13800000003')
  await page.getByText('忘记密码？').click()
  const sheet = page.getByRole('dialog', { name: '找回密码' })
  // No slider appears in this sheet, unlike in the sign-in by code above.
  await sheet.getByText('获取验证码').click()
  await expect(sheet.getByText(/^\d+s$/)).toBeVisible()
  await sheet.getByLabel('验证码').fill(site.app.use(VerificationCodes).latest()['+86 13800000003']!)
  await sheet.getByLabel('新密码').fill('orvane456')
  await sheet.getByLabel('确认密码').fill('orvane456')
  await sheet.getByText('确认修改').click()
  await expect(sheet).toBeHidden()

  // The old password is tried first: a reset that merely added a second password would fail here.
  await password(page).fill('orvane123')
  await submit(page)
  await expect(toast(page)).toHaveText('账号或密码错误')
  await password(page).fill('orvane456')
  await submit(page)
  await expect(page.locator('.page-top[data-path="pages/index/index"]')).toBeVisible()
})

/*
 * Creates accounts in three ways or completes them: by the form, by WeChat, and by binding a
 * number to an account without one. The tests share one mobile number, under which they read the
 * sent code from the running server and find the member in its data. A code can be read only after
 * it was requested, so the tests wait for the countdown on the button first.
 */
import type { Page } from '@playwright/test'
import { members } from '../server/data/members'
import { changeSite } from '../server/data/site'
import { VerificationCodes } from '../server/signIn/verificationCodes'
import type { Site } from './fixtures'
import { expect, toast, test } from './fixtures'
import { solveSlider } from './slider'

const mobile = '13912345678'
const home = '.page-top[data-path="pages/index/index"]'

/**
 * Codes are filed under country code, space and number, here "+86 13912345678". Before a code is
 * sent there is no entry, and the exclamation mark merely hides that from the type checker.
 */
const codeFor = (site: Site) => site.app.use(VerificationCodes).latest()[`+86 ${mobile}`]!
const newcomer = (site: Site) => site.data.find(members, { mobile })

/** Selects a text in a picker and confirms it. */
async function pick(page: Page, text: string) {
  const done = page.getByRole('button', { name: '确认', exact: true })
  await expect(done).toBeVisible()
  // The event goes straight to the option, without the scrolling and the check for covering
  // elements that a real click brings. The name matches in part, so "1990" also finds a longer
  // label.
  await page.getByRole('button', { name: text }).last().dispatchEvent('click')
  await done.click()
  // Two picks may follow each other. Without this wait, the second could find the button of the
  // picker that is still closing.
  await expect(done).toBeHidden()
}

test('a newcomer registers; errors are shown in the form, and the input is kept', async ({ page, site }) => {
  await page.goto('/#/pages/auth/index?act=register&fromuid=3')
  const userName = page.getByPlaceholder(/请输入账号/)
  const password = page.getByPlaceholder('设置一个登录密码')
  const code = page.getByPlaceholder('输入收到的验证码')
  const register = () => page.getByRole('button', { name: '立即注册' }).click()
  const fault = page.getByRole('alert')

  // Waiting starts before the click, or the chooser could open unnoticed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByLabel('选择头像').click()])
  await chooser.setFiles('server/static/follow.png')
  await page.getByText('裁切').click()
  await expect(page.getByRole('dialog', { name: '裁切图片' })).toBeHidden()

  // Several entries are wrong at once: the number is taken, the password has 3 characters and the
  // code is made up. The form names one error at a time, and the missing agreement comes first.
  await userName.fill('13800000002')
  await page.getByPlaceholder('设置一个好听的昵称').fill('山里的风')
  await password.fill('123')
  await code.fill('1')
  await register()
  await expect(fault).toHaveText('请先同意用户注册协议')
  await page.locator('.page-top').getByRole('checkbox').click()
  await page.getByText('获取验证码').click()
  await solveSlider(page)
  await expect(fault).toHaveText('该手机号已注册，请直接登录')

  // The slider isn't solved again for the second number; the check passed above still counts.
  await userName.fill(mobile)
  await page.getByText('获取验证码').click()
  await expect(page.getByText(/^\d+s$/)).toBeVisible()
  await register()
  // The password is checked before the code: "123" is reported although the code "1" is wrong too.
  // With the 7 characters of "secret1", the code is next.
  await expect(fault).toHaveText('登录密码至少6位')
  await password.fill('secret1')
  await register()
  await expect(fault).toHaveText('验证码错误或已失效')

  // Only the year is picked. Month and day stay at their first values, so the profile below shows
  // 1990年1月1日.
  await page.getByText('生日', { exact: true }).click()
  await pick(page, '1990')
  await page.getByRole('button', { name: '所在地' }).click()
  await page.getByRole('button', { name: '省/直辖市' }).click()
  await pick(page, '广东省')
  await page.getByRole('button', { name: '城市' }).click()
  await pick(page, '东莞市')
  await page.getByRole('button', { name: '确定' }).click()
  // The failed attempt above didn't use up the code that was sent.
  await code.fill(codeFor(site))
  await register()
  await expect(page.locator(home)).toBeVisible()

  // After a reload, the profile can't be showing what the form still held in memory.
  await page.reload()
  await page.getByRole('button', { name: '更多' }).tap()
  await page.getByRole('menuitem', { name: '设置' }).tap()
  await page.getByRole('button', { name: '修改个人资料' }).tap()
  const profile = page.locator('.page-top[data-path="page-member/account"]')
  for (const text of ['山里的风', '1990年1月1日', '广东省', '东莞市', 'Amy 周'])
    await expect(profile.getByText(text, { exact: true })).toBeVisible()
  const avatar = await profile.getByRole('button', { name: '头像' }).locator('img').getAttribute('src')
  const portrait = await page.request.get(avatar!)
  // The chosen file was a PNG. Another type shows that the cropped picture was stored, not the
  // file itself.
  expect(portrait.headers()['content-type']).toMatch(/^image\/(?:jpeg|webp)$/)
  // Polled, because the connection from before the reload may take a moment to go.
  await expect.poll(() => site.data.outbox.connections.size).toBe(1)
})

test('the first sign-in with WeChat creates an account, and the next one uses it', async ({ phone, site }) => {
  changeSite(site.data, { welcome: 'moment' })
  // Goes as far as the question whether the app may use the WeChat profile, which the two sign-ins
  // answer differently. Each run takes a phone of its own from the fixture.
  async function start() {
    const page = await phone()
    await page.getByRole('button', { name: '我的', exact: true }).click()
    const prompt = page.getByRole('dialog').filter({ hasText: '其他方式登录' })
    await prompt.getByRole('checkbox').click()
    await prompt.getByText('微信登录').click()
    await page.getByText('夜里的猫').click()
    return page
  }

  const first = await start()
  await first.getByRole('button', { name: '允许', exact: true }).click()
  await first.getByText('创建新账号').click()
  const sheet = first.getByRole('dialog', { name: '请绑定手机号' })
  await sheet.getByLabel('手机号').fill(mobile)
  await sheet.getByText('获取验证码').click()
  await solveSlider(first)
  await expect(sheet.getByText(/^\d+s$/)).toBeVisible()
  await sheet.getByLabel('验证码').fill(codeFor(site))
  await sheet.getByText('验证并进入').click()
  await expect(first.locator(home)).toBeVisible()
  // The nickname was never typed, so it came with the WeChat account.
  expect(newcomer(site)?.nickname).toBe('夜里的猫')

  const second = await start()
  // Refusing is enough this time: the home page opens without a new account or number, as the
  // first sign-in linked the two.
  await second.getByRole('button', { name: '拒绝', exact: true }).click()
  await expect(second.locator(home)).toBeVisible()
})

test('a member without a mobile number must bind one before anything else', async ({ page, site }) => {
  await page.goto('/#/pages/auth/index?isagree=true')
  await page.getByPlaceholder(/请输入账号/).fill('newcomer9')
  await page.getByPlaceholder('请输入您的登录密码').fill('orvane123')
  await page.getByRole('button', { name: '登录', exact: true }).click()

  const number = page.getByPlaceholder('输入您的手机号码')
  await number.fill(mobile)
  // Neither going back nor reloading may get past the binding; after both, the number field is
  // still there to be filled.
  await page.goBack()
  await expect(toast(page)).toHaveText('请先绑定手机号')
  await page.reload()
  await number.fill(mobile)
  await page.getByText('获取验证码').click()
  await solveSlider(page)
  await expect(page.getByText(/^\d+s$/)).toBeVisible()
  await page.getByPlaceholder('输入短信验证码').fill(codeFor(site))
  await page.getByText('确认绑定').click()
  await expect(page.locator(home)).toBeVisible()
  // The number went to the existing account 9, not to a new one.
  expect(newcomer(site)?.uid).toBe(9)
})

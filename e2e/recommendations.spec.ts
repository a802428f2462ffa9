/*
 * Follows one recommendation task through a payment whose reply gets lost. One member starts to
 * pay and turns back, then pays while the server holds back its answer; the other member confirms
 * the task in the chat. Requests are counted from the start, so a submission during the abandoned
 * attempt would show up as well.
 */
import { expect, test, setFault } from './fixtures'

test('a recommendation task is submitted once although the reply to its payment is lost, and both members see it confirmed', async ({ member, site }) => {
  const [chen, man] = await Promise.all([member(2), member(5)])
  const submitted: string[] = []
  chen.on('request', request => request.url().includes('recommend.submitTask') && submitted.push(request.url()))
  const top = chen.locator('.page-top')

  await chen.evaluate(() => { location.hash = '#/page-recommend/index' })
  const plan = chen.locator('.page-top[data-path="page-recommend/index"]')
  await plan.getByRole('button', { name: '小满' }).tap()
  await top.getByRole('button', { name: '发福袋' }).tap()
  await top.getByPlaceholder('0.00').fill('2')
  await top.getByRole('button', { name: '发福袋' }).tap()
  await expect(top.getByRole('button', { name: '立即转赠' })).toBeVisible()

  // Leaving before the payment must not count as paid, so the task can't be submitted yet.
  await chen.goBack()
  await expect(top.getByRole('button', { name: '提交' })).toBeDisabled()

  // Set only now, so that the first attempt runs undisturbed. The wait for the plan below allows
  // 20 seconds, well above this delay of 5.
  setFault(site, 'credit/networkPointsPay', { delay: 5000, lost: true })
  await top.getByRole('button', { name: '发福袋' }).tap()
  await top.getByPlaceholder('0.00').fill('2')
  await top.getByRole('button', { name: '发福袋' }).tap()
  await top.getByRole('button', { name: '立即转赠' }).tap()
  for (const digit of '135246')
    await chen.getByRole('dialog', { name: '请输入支付密码' }).getByRole('button', { name: digit, exact: true }).tap()
  await expect(plan).toBeVisible({ timeout: 20_000 })
  expect(submitted).toHaveLength(1)

  await man.evaluate(() => { location.hash = '#/page-dialog/index?cid=2&type=normal' })
  await man.getByRole('log').getByRole('button', { name: '确认' }).tap()
  // The button in the chat matches this pattern too; the last match is the one in the dialog
  // opened after it.
  await man.getByRole('button', { name: /^确[认定]$/ }).last().tap()
  await expect(man.getByRole('log').getByRole('button', { name: '已确认' })).toBeVisible()

  // The first member's page was not reloaded, so the tab has to show the new state by itself.
  await plan.getByRole('tab', { name: /已添加人脉/ }).tap()
  await expect(plan.getByRole('button', { name: /小满.*已完成/ })).toBeVisible()
})

/*
 * Takes two members from strangers to friends and then through the states of following, with both
 * watching the other's card at the same time. `openCard` brings each phone to the card, and from
 * there each action on one phone is checked on the other too, after a reload where the
 * installation sends no event.
 */
import type { Page } from '@playwright/test'
import { Dialect } from '../server/site/dialect'
import { expect, test } from './fixtures'

const top = (phone: Page) => phone.locator('.page-top')

async function openCard(phone: Page, uid: number) {
  // A change of the hash moves within the running app without loading it again. The function runs
  // in the browser, so `uid` has to be handed over.
  await phone.evaluate(uid => location.hash = `#/page-member/index?uid=${uid}`, uid)
  await top(phone).getByText('互动率').waitFor()
}

test('a stranger becomes a friend, and both follow each other', async ({ member, site }) => {
  // Not every installation notifies the other phone; then it shows the change after a reload.
  const reloadIfNeeded = async (phone: Page) => site.app.use(Dialect).supports('events', 'follow') || await phone.reload()

  const [lin, hu] = await Promise.all([member(1), member(6)])
  await openCard(hu, 1)
  await openCard(lin, 6)
  await top(hu).getByRole('button', { name: '添加到通讯录' }).click()
  await top(hu).getByRole('button', { name: '申请添加对方为好友' }).click()
  await expect(top(hu).getByText('申请已发送，等待对方验证')).toBeVisible()
  await hu.goBack()

  // Accepting makes both follow each other at once, which the loop checks on both phones.
  await top(lin).getByRole('button', { name: '通过验证' }).click()
  for (const phone of [lin, hu]) {
    await expect(top(phone).getByText('更多', { exact: true })).toBeVisible()
    await expect(top(phone).getByRole('button', { name: '添加到通讯录' })).toBeHidden()
    await expect(top(phone).getByRole('button', { name: '互相关注' })).toBeVisible()
  }

  // Pressing the button takes back one's own follow. The other member still follows, so their card
  // falls from mutual to one-sided until the follow is returned.
  await top(lin).getByRole('button', { name: '互相关注' }).click()
  await reloadIfNeeded(hu)
  await expect(top(hu).getByRole('button', { name: '已关注' })).toBeVisible()
  await top(lin).getByRole('button', { name: '回关' }).click()
  await reloadIfNeeded(hu)
  await expect(top(hu).getByRole('button', { name: '互相关注' })).toBeVisible()
})

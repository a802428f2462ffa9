/*
 * Tests groups with several members signed in at once, each in a browser of their own. One member
 * acts, and the test then looks at another's page without reloading it, so a change has to reach
 * open pages by itself. Invitations are opened by address, with the inviter named in it.
 */
import type { Page } from '@playwright/test'
import { findGroupMember } from '../server/data/groups'
import { expect, test } from './fixtures'

const top = (page: Page) => page.locator('.page-top')

/** The address of a group's page as in an invitation. */
const groupLink = (gid: number, inviter: number) => `/?fromuid=${inviter}#/page-group/detail?gid=${gid}&fromuid=${inviter}&invite_uid=${inviter}`

async function confirm(page: Page) {
  // Takes the last match, so that a confirmation wins over a button of the same name earlier in
  // the page.
  await page.getByRole('button', { name: '确定', exact: true }).last().tap()
}

test('a manager accepts, mutes and removes a member, whose phone shows each change at once', async ({ member }) => {
  const [hu, amy] = await Promise.all([member(6), member(3)])
  await hu.goto(groupLink(104, 4))
  await top(hu).getByText('申请加入群聊').tap()
  await top(hu).getByPlaceholder('请输入您的进群申请理由').fill('喝手冲三年了')
  await top(hu).getByText('提交申请').tap()

  await amy.goto(groupLink(104, 3))
  await top(amy).getByText('(有新申请)').tap()
  await top(amy).getByText('喝手冲三年了').tap()
  await amy.getByText('同 意').tap()
  await confirm(amy)
  await top(hu).getByText('开始聊天').tap()
  await expect(top(hu).getByText(/老胡修车.*加入/)).toBeVisible()

  // Looks for the button inside the row of this one member, since other rows can have buttons of
  // the same name.
  const act = (name: string) => top(amy).locator('.managed', { hasText: '老胡修车' }).getByRole('button', { name }).tap()
  await top(amy).getByText('管理员设置').tap()
  await act('禁言')
  await amy.getByRole('button', { name: '1小时' }).tap()
  await confirm(amy)
  await expect(top(hu).getByText(/当前禁言至 .*剩余/)).toBeVisible()

  await act('移除')
  await confirm(amy)
  await expect(top(hu).getByText('申请加入群聊')).toBeVisible()
})

test('an invitation survives the sign-in, and its sender is credited', async ({ phone, site }) => {
  // This phone starts signed out, so the invitation has to be remembered while the visitor signs
  // in.
  const visitor = await phone(groupLink(103, 5))
  await visitor.getByText('其他方式登录').tap()
  await visitor.getByPlaceholder(/手机号/).fill('13800000007')
  await visitor.getByPlaceholder(/密码/).fill('orvane123')
  await top(visitor).getByRole('checkbox').tap()
  await visitor.getByRole('button', { name: '登录', exact: true }).tap()
  await top(visitor).getByText('申请加入群聊').tap()
  await expect(top(visitor).getByText('开始聊天')).toBeVisible()
  // The page doesn't show who gets the credit, so the test reads it from the server's data. The 5
  // is the inviter from the link.
  expect(findGroupMember(site.data, 103, 7)).toMatchObject({ inviter: 5 })
})

test('the settings decide who may write, and the members\' chats follow', async ({ member }) => {
  const [lin, chen] = await Promise.all([member(1), member(2)])
  // The chat is open before the setting is saved, so the notice below can come only from an
  // update.
  await top(chen).getByText('周末爬山').tap()
  await lin.goto('/#/page-group/post?gid=101')
  await top(lin).getByText('群设置', { exact: true }).tap()
  await top(lin).getByRole('switch', { name: '全员禁言' }).tap()
  await top(lin).getByRole('button', { name: '保存' }).tap()
  await expect(top(chen).getByText('全体禁言中')).toBeVisible()
})

/*
 * Tests in two browsers that a merged forward succeeds or fails separately for each chosen chat. A
 * block record makes one of the two sends fail, and removing it lets the same page try again. The
 * second member then looks at what arrived, which shows that the retry did not repeat the send
 * that had worked.
 */
import type { Locator, Page } from '@playwright/test'
import { blocks } from '../server/data/relations'
import { expect, test } from './fixtures'

const top = (page: Page) => page.locator('.page-top')

/** A long press. */
const hold = (element: Locator) => element.click({ delay: 700 })

test('merged messages are forwarded to two chats; a retry sends them only to the one that failed', async ({ member, site }) => {
  const [lin, amy] = await Promise.all([member(1), member(3)])
  // While this record exists, the send to 陈默 fails and the one to Amy 周 works, so the count drops
  // from 2 to 1.
  site.data.add(blocks, { uid: 2, fuid: 1 })
  await lin.goto('/#/page-dialog/index?cid=101&type=group')
  await lin.getByRole('button', { name: '我知道了' }).tap()
  await hold(top(lin).getByText('山上有水吗？'))
  await lin.getByRole('menuitem', { name: '多选' }).tap()
  await top(lin).getByRole('checkbox').last().tap()
  await top(lin).getByRole('button', { name: '转发' }).tap()
  await lin.getByText('合并转发').tap()

  await top(lin).getByRole('button', { name: '选择 陈默' }).tap()
  await top(lin).getByRole('button', { name: '选择 Amy 周' }).tap()
  await top(lin).getByRole('button', { name: '发送 (2)' }).tap()
  await expect(top(lin).getByText('已选 1 个会话')).toBeVisible()
  await expect(top(lin).getByRole('button', { name: '已选 陈默' })).toBeVisible()
  site.data.remove(blocks, { uid: 2, fuid: 1 })
  await top(lin).getByRole('button', { name: '发送 (1)' }).tap()
  await expect(top(lin).getByText('已选择 2 条消息')).toBeVisible()

  await amy.goto('/#/page-dialog/index?cid=1&type=normal')
  const records = top(amy).getByText('群聊的聊天记录')
  // A retry that went to both chats would leave two records here.
  await expect(records).toHaveCount(1)
  await records.tap()
  await expect(top(amy).getByText('共 2 条')).toBeVisible()
  await expect(top(amy).getByText('山上有水吗？')).toBeVisible()
})

/*
 * Tests moments from writing to answering, with the author and a friend in separate browsers. The
 * two take turns: the author publishes, the friend likes and comments, and the author then opens
 * the moment and replies. The last test cuts the network just after publishing, to see that the
 * form does not stay open for a second try.
 */
import type { Page } from '@playwright/test'
import { expect, test, toast } from './fixtures'

const current = (page: Page) => page.locator('.page-top')
const newest = (page: Page) => current(page).locator('article').first()

const pictures = ['lake-dawn', 'latte', 'maple'].map(name => `server/static/samples/pictures/${name}.webp`)

test('friends see a moment as it was written, and its author sees their likes and comments', async ({ member }) => {
  const author = await member(1)
  await author.goto('/#/page-album/index?friend=1')
  await current(author).getByRole('button', { name: '发表动态' }).tap()
  // Contains markup and a lone < on purpose. The friend must see these characters as text, so the
  // tags may be neither applied nor removed.
  await current(author).getByLabel('动态内容').fill('<b onclick="x()">山里</b>下雪了，a < b')
  // The wait starts before the taps that open the chooser and is awaited after them, or the event
  // could be missed.
  const chooser = author.waitForEvent('filechooser')
  await current(author).getByRole('button', { name: '添加图片' }).tap()
  await author.getByText('图片', { exact: true }).tap()
  await (await chooser).setFiles(pictures)
  await current(author).getByRole('button', { name: '发表', exact: true }).tap()
  await expect(newest(author)).toContainText('山里')

  const friend = await member(2)
  await friend.goto('/#/page-album/index?friend=1')
  await expect(newest(friend)).toContainText('<b onclick="x()">山里</b>下雪了，a < b')
  await expect(newest(friend).getByRole('button', { name: '查看图片' })).toHaveCount(pictures.length)
  await newest(friend).getByRole('button', { name: '赞' }).tap()
  await expect(newest(friend)).toContainText('陈默')
  await newest(friend).getByRole('button', { name: '评论' }).tap()
  await current(friend).getByRole('textbox', { name: '评论' }).fill('带我一个')
  await current(friend).getByRole('button', { name: '发表' }).tap()
  await expect(current(friend).getByRole('listitem')).toContainText('带我一个')
  // Back in the list, the comment must appear under the moment as well, with its writer's name.
  await friend.goBack()
  await expect(newest(friend)).toContainText('陈默：带我一个')

  await newest(author).getByText('山里').tap()
  await expect(current(author).getByRole('button', { name: '赞', exact: true }).first()).toHaveText('1')
  await current(author).getByText('带我一个').tap()
  await current(author).getByRole('textbox', { name: '评论' }).fill('周六出发')
  await current(author).getByRole('button', { name: '发表' }).tap()
  await expect(current(author).getByRole('listitem').first()).toContainText('林晓雨：周六出发')
})

test('a published moment can\'t be published again when the line drops before the next page has loaded', async ({ member, consoleErrors }) => {
  consoleErrors.allow('could not be opened')
  const author = await member(1)
  const posts: string[] = []
  // Counts only requests that send a moment, as opening the form may fetch from a similar address.
  author.on('request', request => request.method() === 'POST' && request.url().includes('album.post') && posts.push(request.url()))
  await author.goto('/#/page-album/post')
  await current(author).getByLabel('动态内容').fill('下雪了')
  await current(author).getByRole('button', { name: '发表', exact: true }).tap()
  await expect(toast(author)).toContainText('成功')
  // Cut after the success message but before the next page is there, so loading that page can
  // fail.
  await author.context().setOffline(true)
  // The app has to fall back to the home page, where the sent text can't be submitted again.
  await expect(current(author)).toHaveAttribute('data-path', 'pages/index/index')
  await expect(author.getByRole('dialog')).toBeHidden()
  expect(posts).toHaveLength(1)
})

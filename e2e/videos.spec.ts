/*
 * Takes one video through its life with two members signed in at once. The author publishes it,
 * the friend likes and comments on it, and the author then finds both and deletes it. The steps
 * depend on each other, as the friend relies on the new video being the first one shown.
 */
import { expect, test } from './fixtures'

const film = 'server/static/samples/videos/sea.mp4'

test('a short video is published, watched, commented on and deleted', async ({ member }) => {
  const [author, friend] = [await member(1), await member(2)]

  await author.goto('/#/page-player/mine')
  await author.getByRole('button', { name: '发表作品' }).click()
  await author.getByPlaceholder('说点什么吧~').fill('周末的海边')
  // Not awaited yet: waiting must begin before the click that opens the chooser.
  const chooser = author.waitForEvent('filechooser')
  await author.getByRole('button', { name: '添加视频' }).click()
  await (await chooser).setFiles(film)
  // The button for changing the cover appears once the chosen video has been taken in, so
  // publishing waits for it.
  await author.getByRole('button', { name: '更换封面' }).waitFor()
  await author.getByRole('button', { name: '发表', exact: true }).click()

  // The newest video is shown first.
  await friend.goto('/#/page-player/index')
  await friend.getByRole('button', { name: '喜欢' }).click()
  await friend.getByRole('button', { name: '评论' }).click()
  // Makes sure that the like and the comment go to this video and not to another.
  await expect(friend.getByText('周末的海边')).toBeVisible()
  await friend.getByRole('textbox', { name: '评论' }).fill('带上我！')
  await friend.getByRole('button', { name: '发表' }).click()
  await expect(friend.getByText('1条评论')).toBeVisible()

  await author.getByRole('button', { name: '视频', exact: true }).click()
  // The 1 is the friend's like; the author gave none.
  await expect(author.getByRole('button', { name: '喜欢' })).toHaveText('1')
  await author.getByRole('button', { name: '评论' }).click()
  await expect(author.getByText('带上我！')).toBeVisible()
  await author.getByRole('button', { name: '关闭' }).click()
  await author.getByRole('button', { name: '分享' }).click()
  await author.getByRole('button', { name: '删除视频' }).click()
  await author.getByRole('button', { name: '确定' }).click()
  await author.getByRole('button', { name: '返回' }).click()
  await expect(author.getByRole('button', { name: '发表作品' })).toBeVisible()
  // Checked after the page is back, since a count of zero would also hold while it is still
  // opening.
  await expect(author.getByRole('button', { name: '视频', exact: true })).toHaveCount(0)
})

/*
 * Runs the app in a browser stripped of its newer interfaces, so that a call to something old
 * phones lack fails here. The first test takes the interfaces away before the first page loads,
 * then goes from sign-in through a course and a chat to a voice call with a second member. The
 * second test changes the served start page instead, and expects a notice in place of the app.
 */
import type { Page } from '@playwright/test'
import { interfaces } from '../scripts/browserFloor'
import { expect, openChat, signInWithPassword, test, toast } from './fixtures'

test.use({ contextOptions: { permissions: ['microphone'] } })

const top = (page: Page) => page.locator('.page-top')
const editor = (page: Page) => top(page).getByRole('textbox', { name: '输入消息' })

/** Takes from the browser all that one of the oldest phones lacks. */
async function makeOld(page: Page) {
  const { newGlobals, members } = interfaces()
  // The browser runs this function before a page's own scripts, again after every navigation, so
  // later reloads stay old too. It can't see variables of the test, which is why the two lists are
  // passed as an argument.
  await page.addInitScript(({ newGlobals, newMembers }) => {
    const globals = window as unknown as Record<string, { prototype?: object } | undefined>
    for (const { owner, name, isStatic } of newMembers) {
      // TypedArray is no global name; its constructor is reached as the prototype of Uint8Array.
      const type = owner === 'TypedArray' ? Object.getPrototypeOf(Uint8Array) : globals[owner]
      // An instance member is removed from the constructor and its prototype, a static one from
      // the constructor alone. An owner that this browser lacks ends as an empty object, where
      // deleting does nothing.
      for (const holder of owner === 'Window' ? [window] : [type, !isStatic && type?.prototype])
        Reflect.deleteProperty(holder || {}, name)
    }
    // Globals go last, because the loop above still looks up owners by their global names.
    newGlobals.forEach(name => Reflect.deleteProperty(window, name))
  }, { newGlobals, newMembers: members.filter(({ isNew }) => isNew) })
}

test('a member with the oldest phone signs in, writes a course, chats and calls', async ({ page, member }) => {
  await makeOld(page)
  await signInWithPassword(page, 1)
  // One sample of each kind: a member of an object, an array method, a static method and a global.
  // Without this check, the test could pass in a browser that lost nothing.
  expect(await page.evaluate(() => ['permissions' in navigator, 'toSorted' in [], 'timeout' in AbortSignal, 'Notification' in window])).toEqual([false, false, false, false])

  await page.goto('/#/page-group/course-edit?gid=102')
  await top(page).getByPlaceholder('课程标题').fill('第一课')
  await top(page).getByRole('button', { name: '+ 文字' }).tap()
  await top(page).getByLabel('文字内容').fill('先热身')
  await top(page).getByRole('button', { name: '保存' }).tap()
  await expect(toast(page)).toContainText('已保存')
  await top(page).getByRole('button', { name: '返回' }).tap()

  const chen = await member(2)
  await openChat(page, '陈默')
  await editor(page).fill('看看www.example.com')
  await top(page).getByRole('button', { name: '发送' }).tap()
  await expect(top(page).getByRole('link', { name: 'www.example.com' })).toBeVisible()
  await openChat(chen, '林晓雨', 'www.example.com')

  await top(page).getByRole('button', { name: '更多功能' }).tap()
  // The panel turns to the page of a focused button.
  await top(page).getByRole('button', { name: '语音通话' }).focus()
  await top(page).getByRole('button', { name: '语音通话' }).tap()
  // The call is accepted twice: in the dialog, then on the voice page that it leads to.
  await chen.getByRole('alertdialog').getByRole('button', { name: '接听' }).tap()
  await chen.locator('.page-top[data-path="pages/trtc/voice"]').getByRole('button', { name: '接听' }).tap()
  // A running timer shows that the call is connected.
  await expect(top(page).getByText(/^0:\d\d$/)).toBeVisible()
  await top(page).getByRole('button', { name: '听筒' }).tap()
  await expect(toast(page)).toHaveText('当前设备无法切换听筒和扬声器')
  // The button keeps its name, so the refused switch left the state as it was.
  await expect(top(page).getByRole('button', { name: '听筒' })).toBeVisible()
  await top(page).getByRole('button', { name: '挂断' }).tap()
  await expect(top(page).getByText(/通话时长 0:\d\d/)).toBeVisible()
})

test('an even older browser is told to update', async ({ page }) => {
  // A style can't be taken from the browser, so the page asks for one that no browser has.
  await page.route('/', async route => route.fulfill({ contentType: 'text/html', body: (await (await route.fetch()).text()).replace('accent-color', 'unknown') }))
  // The changed page must be in place before this visit, as it takes effect only when the page is
  // requested.
  await page.goto('/')
  await expect(page.getByText('浏览器版本过低')).toBeVisible()
  // Counting visible elements accepts both an element that is hidden and one that is absent.
  await expect(page.locator('#start:visible, #app:visible')).toHaveCount(0)
})

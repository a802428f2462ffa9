/*
 * Covers the ways in which something from outside reaches the app: a scanned code, a message from
 * an embedded page, a link that carries a sign-in, and navigation within a frame. Each test drives
 * the real page and then looks at where the app has gone or who is signed in.
 */
import { SignInTokens } from '../server/signIn/signInTokens'
import { expect, test } from './fixtures'

test('a phone signs in a computer by scanning the code on its screen', async ({ site, member }) => {
  const me = await member(1)
  const computer = await me.context().newPage()
  await computer.goto(`${site.url}/development/pc`)
  // The picture of the code on the computer's page is handed to the scanner as if it came from the
  // album.
  const code = await computer.getByAltText('登录二维码').screenshot()

  await me.goto('/#/pages/index/scan')
  // Starts waiting before the press, as the chooser could otherwise open unnoticed.
  const chooser = me.waitForEvent('filechooser')
  await me.getByRole('button', { name: '相册' }).click()
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer: code })
  await me.getByRole('button', { name: '登录', exact: true }).click()
  await expect(computer.getByText('成员 1 已登录')).toBeVisible()
})

test('only the site\'s own page opens a chat', async ({ site, member }) => {
  const me = await member(1)
  const web = me.frameLocator('.page-top iframe')
  // Encoded twice, so that a slash becomes `%252F` and the address's own signs still don't mix
  // with the route after one decoding.
  const openWeb = (address: string) => me.goto(`/#/pages/web/index?raw=1&url=${encodeURIComponent(encodeURIComponent(address))}`)
  const message = `{ name: 'postMessage', detail: { eventName: 'velmoraDialog', data: { chatid: 3 } } }`
  // The foreign page sends the message for chat 3 as soon as it loads, without a press.
  await me.route('https://stranger.test/', route => route.fulfill({
    contentType: 'text/html',
    body: `<p>stranger</p><script>parent.postMessage(${message}, '*')</script>`,
  }))

  // Collects the chat of each navigation, even one that is soon left again. In the end only 2 may
  // be in it, which comes from the site's own page.
  const chats = new Set<string | undefined>()
  me.on('framenavigated', frame => frame.url().includes('page-dialog') && chats.add(/cid=(\d+)/.exec(frame.url())?.[1]))
  await openWeb('https://stranger.test/')
  await web.getByText('stranger').waitFor()

  await openWeb(`${site.url}/addons/velmora/static/site.html`)
  await web.getByRole('button', { name: '和陈默聊天' }).click()
  await expect(me.locator('.page-top')).toHaveAttribute('data-path', 'page-dialog/index')
  expect([...chats]).toEqual(['2'])
})

test('a link back into the app doesn\'t change the signed-in member', async ({ site, member }) => {
  const me = await member(1)
  // The token is a genuine one for member 2, while the app is signed in as member 1.
  const link = `${site.url}/?state=${site.app.use(SignInTokens).issue(2)}`
  await me.goto(`/#/pages/web/index?raw=1&url=${encodeURIComponent(encodeURIComponent(link))}`)
  await me.frameLocator('.page-top iframe').locator('#start').waitFor()
  // Gives the framed page time to finish whatever it does with the token before the app starts
  // anew.
  await me.waitForLoadState('networkidle')
  await me.goto('about:blank')
  await me.goto('/#/page-member/index?uid=2')
  await expect(me.locator('.page-top').getByRole('button', { name: '发消息' })).toBeVisible()
})

test('navigation in a web page takes no extra press of the back button afterwards', async ({ member }) => {
  const me = await member(1)
  const top = me.locator('.page-top')
  await me.getByRole('button', { name: '更多' }).first().tap()
  await me.getByText('站点活动').tap()
  const web = me.frameLocator('.page-top iframe')
  // Following a link in the frame adds an entry to the browser's history, which the app has to
  // deal with when the page is closed.
  await web.getByText('在线客服').tap()
  await web.getByRole('heading', { name: '在线客服' }).waitFor()
  await top.getByRole('button', { name: '关闭' }).tap()
  await top.getByText('陈默', { exact: true }).first().tap()
  await expect(top).toHaveAttribute('data-path', 'page-dialog/index')
  // A single step back must lead from the chat to the start page.
  await me.goBack()
  await expect(top).toHaveAttribute('data-path', 'pages/index/index')
})

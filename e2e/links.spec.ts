/*
 * Tests what links may do, whether they come in the address, in a notification's payload, or on a
 * card in a chat. Cards are put straight into the server's data, so they can name pages that the
 * app's own tools would not. For calls, the test collects requests and uses of the camera or
 * microphone in one list, which has to stay empty.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from '@playwright/test'
import { openConversation } from '../server/chat/conversations'
import { sendMessage } from '../server/chat/messages'
import { groups } from '../server/data/groups'
import { findMember } from '../server/data/members'
import { SignInTokens } from '../server/signIn/signInTokens'
import { kinds } from '../src/shared/chat'
import { expect, openChat, signInWithPassword, test, toast, type Site } from './fixtures'

// With the permissions granted, no prompt can hold up a call that starts by mistake.
test.use({ contextOptions: { permissions: ['camera', 'microphone'] } })

/** What a call would use: its requests, and the phone's camera and microphone. */
async function watchCalls(page: Page) {
  // The caller gets this same list, which goes on filling after the function has returned.
  const used: string[] = []
  page.on('request', request => request.url().includes('r=trtc') && used.push(request.url()))
  await page.exposeFunction('tellDevice', (device: string) => used.push(device))
  // Runs in pages loaded from now on, before their own scripts. A page that is already open is not
  // watched until it loads again.
  await page.addInitScript(() => {
    const { mediaDevices } = navigator
    // Outside a secure context the browser offers no media devices, and reading from them would
    // throw.
    if (!isSecureContext)
      return
    // The method has to be bound, because it fails when called without its object.
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = (constraints) => {
      (window as unknown as { tellDevice: (device: string) => void }).tellDevice(JSON.stringify(constraints))
      return open(constraints)
    }
  })
  return used
}

/**
 * Sends a card from member 2 to member 1, whose chat with 陈默 then shows it. The given values come
 * after the style and can replace it.
 */
function sendCard(site: Site, value: Record<string, string>) {
  const sender = findMember(site.data, 2)!
  sendMessage(site.data, openConversation(site.data, sender, 'normal', 1), {
    highmode: kinds.linkCard,
    message: '',
    special: { type: 'shareinfo', value: { style: 'link', ...value }, simpleContent: '[链接]' },
  })
}

const call = 'trtc/video?cid=5'
const top = (page: Page) => page.locator('.page-top')

async function expectHome(page: Page) {
  await top(page).getByText('陈默', { exact: true }).waitFor()
  // A late redirect would still be under way when the row appears, so the path is checked after
  // the network has gone quiet.
  await page.waitForLoadState('networkidle')
  await expect(top(page)).toHaveAttribute('data-path', 'pages/index/index')
}

test('no link from outside starts a call', async ({ member, site }) => {
  sendCard(site, { title: '周末爬山的照片', page: call })
  const me = await member(1)
  const used = await watchCalls(me)
  const payload = JSON.stringify({ redirect: 'trtc/voice', param: { cid: 3 } })
  for (const link of [`/?rd=${call}`, `/?payload=${encodeURIComponent(payload)}`, '/#/pages/trtc/videox?cid=5']) {
    // A change in the hash alone would not load the app again. Starting from a blank page makes
    // each link a real start.
    await me.goto('about:blank')
    await me.goto(link)
    await expectHome(me)
  }
  await openChat(me, '陈默')
  await top(me).getByText('周末爬山的照片').tap()
  await expect(toast(me)).toHaveText('该链接无法打开')
  expect(used).toEqual([])
})

test('a web address reaches its site whole, and takes no session along', async ({ member, site }) => {
  const other = createServer((_, response) => response.end()).listen(0, '127.0.0.1')
  await once(other, 'listening')
  // The address has a hash, a plain & and an encoded one. Decoding %26 once too often, or cutting
  // at # or &, would make it differ below.
  const address = `http://127.0.0.1:${(other.address() as AddressInfo).port}/#/offer?a=1&b=%26`
  sendCard(site, { title: '限时优惠', page: address })
  const me = await member(1)
  await openChat(me, '陈默')
  await top(me).getByText('限时优惠').tap()
  // The site opens in a frame, the last one on the page. Its address must be equal, so anything
  // added to it, such as a session, fails the test.
  await expect.poll(() => me.frames().at(-1)?.url()).toBe(address)
  await expect(top(me).getByText('127.0.0.1')).toBeVisible()
  other.close()
})

test('a link with somebody else\'s hand-over token leaves the member signed in', async ({ member, site }) => {
  const me = await member(1)
  await me.goto('about:blank')
  // The token belongs to member 2, while the phone is signed in as member 1, whose name must
  // remain.
  await me.goto(`/?state=${site.app.use(SignInTokens).issue(2)}#/page-member/account`)
  await expect(top(me)).toContainText('林晓雨')
})

test('signing in continues with no call', async ({ phone }) => {
  const me = await phone()
  const used = await watchCalls(me)
  await signInWithPassword(me, 1, undefined, `&rd=${encodeURIComponent(call)}`)
  await expectHome(me)
  expect(used).toEqual([])
})

test('a finished call in a chat calls the other member again, whatever page it names', async ({ member, site }) => {
  sendCard(site, { title: '语音通话', desc: '已取消', page: call })
  const me = await member(1)
  await openChat(me, '陈默')
  // Starts waiting before the tap, so that a quick request isn't missed.
  const request = me.waitForRequest(/r=trtc\./)
  await top(me).getByText('语音通话').tap()
  // The card names a video call with cid=5, but the request must be for a voice call to uid=2, the
  // other member of this chat.
  expect((await request).url()).toMatch(/r=trtc\.voice&.*\buid=2&/)
})

test('a manager\'s menu entry covers nothing but its own button', async ({ member, site }) => {
  // If these classes took effect, the entry would lie unseen over the whole window and catch the
  // tap on 返回 below.
  const icon = 'fixed inset-0 z-20 opacity-0'
  site.data.change(groups, { id: 101 }, { menu: [{ id: 1, name: '报名', url: 'https://other.test/', icon, color: icon, status: 1 }] })
  const me = await member(1)
  await openChat(me, '周末爬山')
  await top(me).getByRole('button', { name: '我知道了' }).tap()
  await top(me).getByRole('button', { name: '报名' }).waitFor()
  await top(me).getByRole('button', { name: '返回' }).tap()
  await expect(top(me)).toHaveAttribute('data-path', 'pages/index/index')
})

test('only the chat\'s own tool says who gets a contact card', async ({ member, site }) => {
  // The card tries to choose the recipient itself with cid=3, which the app must refuse.
  sendCard(site, { title: '领取礼品', page: 'friend/share?cid=3&type=normal' })
  const me = await member(1)
  await openChat(me, '陈默', '[链接]')
  await top(me).getByText('领取礼品').tap()
  await expect(toast(me)).toHaveText('无效的会话标识')
  await expect(top(me)).toHaveAttribute('data-path', 'page-dialog/index')

  await top(me).getByRole('button', { name: '更多功能' }).tap()
  await top(me).getByText('名片', { exact: true }).tap()
  await top(me).getByText('我的Orvane名片').tap()
  await expect(top(me)).toHaveAttribute('data-path', 'page-dialog/index')
  await expect(top(me).getByText('林晓雨', { exact: true })).toBeVisible()
})

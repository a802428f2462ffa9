/*
 * Runs voice and video calls between two signed-in members, each in a page of their own, and
 * checks what both sides see and what is left after the call. The media checks read the statistics
 * of the real peer connection, which `watchConnection` has to expose before a call starts and
 * `received` then reads. The last test cuts off everything outside the site and follows the
 * microphone's tracks until they end.
 */
import type { Page } from '@playwright/test'
import type { CallRoomInfo } from '../src/utils/calls/calls.dto'
import { expect, toast, test } from './fixtures'

test.use({ contextOptions: { permissions: ['camera', 'microphone'] } })

const top = (page: Page) => page.locator('.page-top')
const isAt = (page: Page, path: string) => expect(top(page)).toHaveAttribute('data-path', path)

/** The received sound energy and number of video frames. */
async function received(page: Page) {
  // The function runs in the browser, where `peer` exists only after `watchConnection` has run and
  // the app has opened a connection. A kind without an inbound report counts as 0, so polling may
  // begin before the first media arrives.
  return page.evaluate(async () => {
    const { peer } = window as unknown as { peer: RTCPeerConnection }
    const reports = [...(await peer.getStats() as Map<string, RTCInboundRtpStreamStats>).values()].filter(({ type }) => type === 'inbound-rtp')
    const of = (kind: string) => reports.find(report => report.kind === kind)
    return { sound: of('audio')?.totalAudioEnergy ?? 0, pictures: of('video')?.framesDecoded ?? 0 }
  })
}

async function call(page: Page, kind: string) {
  const button = top(page).getByRole('button', { name: kind })
  // The panel turns to the page of a focused button.
  await button.focus()
  await button.click()
}

/**
 * Swaps the constructor for one that leaves each new connection in `window.peer`, the latest
 * replacing the one before. It has to run before the call, as existing connections aren't caught,
 * and a reload would undo it.
 */
async function watchConnection(page: Page) {
  await page.evaluate(() => {
    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration)
        Object.assign(window, { peer: this })
      }
    }
  })
}

test('two members see and hear each other, minimise the call, and hang up', async ({ member }) => {
  const [lin, chen] = [await member(1), await member(2)]
  await Promise.all([lin, chen].map(watchConnection))
  await top(lin).getByText('陈默').first().click()
  await top(lin).getByRole('button', { name: '更多功能' }).click()
  await call(lin, '视频通话')

  await chen.getByRole('alertdialog').getByRole('button', { name: '接听' }).click()
  await isAt(chen, 'pages/trtc/videox')
  // Answering takes two presses: the one in the alert only leads to the call page, which has its
  // own button.
  await top(chen).getByRole('button', { name: '接听' }).click()
  for (const page of [lin, chen]) {
    await expect(top(page).locator('[data-picture=peer]')).toBeVisible()
    await expect.poll(async () => (await received(page)).sound).toBeGreaterThan(0)
    // Takes the count of this moment and waits for a higher one. With 12 frames decoded so far, 12
    // isn't enough and 13 is, so a picture that froze after the start fails.
    const { pictures } = await received(page)
    await expect.poll(async () => (await received(page)).pictures).toBeGreaterThan(pictures)
  }

  // Going back minimises the call, and the button that returns to it must lead to the same page.
  await chen.goBack()
  await isAt(chen, 'pages/index/index')
  await chen.getByRole('button', { name: '返回通话' }).click()
  await isAt(chen, 'pages/trtc/videox')
  await chen.goBack()

  // The other member has the call minimised at this point, so hanging up must also remove their
  // return button and leave them on the page they are on.
  await top(lin).getByRole('button', { name: '挂断' }).click()
  await expect(chen.getByRole('button', { name: '返回通话' })).toBeHidden()
  await isAt(chen, 'pages/index/index')
  await isAt(lin, 'page-dialog/index')
  await expect(top(lin).getByText(/通话时长 0:\d\d/)).toBeVisible()
})

test('a caller can cancel the ringing, and sees a refusal', async ({ member }) => {
  const [lin, chen] = [await member(1), await member(2)]
  // A locator is looked up anew at each use, so this one serves for both calls.
  const incoming = chen.getByRole('alertdialog')
  await top(lin).getByText('陈默').first().click()
  await top(lin).getByRole('button', { name: '更多功能' }).click()

  await call(lin, '语音通话')
  await expect(incoming).toBeVisible()
  await top(lin).getByRole('button', { name: '取消' }).click()
  await expect(incoming).toBeHidden()

  await call(lin, '语音通话')
  await incoming.getByRole('button', { name: '拒绝' }).click()
  await expect(toast(lin)).toHaveText('对方已拒绝')
  await isAt(lin, 'page-dialog/index')
})

test('an unreachable call service ends the call with a message and releases the microphone', async ({ member, site }) => {
  const [lin, chen] = [await member(1), await member(2)]
  // Cuts the caller off from every origin but the site's own, so the site still arranges the call
  // while requests to other hosts fail.
  await lin.route(url => url.origin !== site.url, route => route.abort())
  // Lets the server create the room as usual and replaces just two fields of its answer, so that
  // the rest stays as the other member's side has it.
  await lin.route(url => url.searchParams.get('r') === 'trtc.voice', async (route) => {
    const response = await route.fetch()
    const reply = await response.json() as CallRoomInfo
    await route.fulfill({ response, json: { ...reply, rtcinfo: { ...reply.rtcinfo, sdkAppId: 1400000000, userSig: 'signature' } } })
  })
  // Wraps `getUserMedia` before the call and collects each track it hands out. The handle keeps
  // the array in the page, so its tracks can be asked for their state later. Without `bind` the
  // browser would refuse the call, as the method needs its own object as `this`.
  const microphone = await lin.evaluateHandle(() => {
    const tracks: MediaStreamTrack[] = []
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints)
      tracks.push(...stream.getTracks())
      return stream
    }
    return tracks
  })
  await top(lin).getByText('陈默').first().click()
  await top(lin).getByRole('button', { name: '更多功能' }).click()
  await call(lin, '语音通话')
  await chen.getByRole('alertdialog').getByRole('button', { name: '接听' }).click()
  await top(chen).getByRole('button', { name: '接听' }).click()

  await expect(toast(lin)).toHaveText('连接失败，通话已结束')
  await isAt(lin, 'page-dialog/index')
  await isAt(chen, 'pages/index/index')
  // Exactly one track may have been opened, and it must have ended: a live one, or a second one,
  // makes the lists differ.
  expect(await microphone.evaluate(tracks => tracks.map(({ readyState }) => readyState))).toEqual(['ended'])
})

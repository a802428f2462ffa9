// @vitest-environment node
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { RewardAdPayload } from '../../src/utils/rewardAd/rewardAd.dto'
import type { OrvaneServer } from '../app'
import { videoRewards } from '../data/rewards'
import { changeSite } from '../data/site'
import { ledgerFaults, type Phone, send, start } from '../testing'

let app: OrvaneServer
let me: Phone
let other: Phone

beforeEach(() => {
  [app, me, other] = start(3, 5)
})
afterEach(() => expect(ledgerFaults(app)).toEqual([]))

/**
 * Shared by all tests and never reset, so that the default films differ from one another.
 */
let films = 0
const watch = (uid: number, scene = 'signin_ad', film = films++) =>
  send(app, '/development/adverts', { adpid: '1001', userId: String(uid), extra: JSON.stringify({ scene, film }) })
/**
 * Both phones send the same device id unless `fields` replaces it.
 */
const settle = (phone: Phone, nonce: string, fields = {}) =>
  phone.post<{ type: string, message: string, data?: RewardAdPayload }>('signin/watchAdComplete', { nonce, device_id: 'phone-of-3', source: 'signin', ...fields })

it('pays once for a reported video, however often it is reported or settled', async () => {
  // Without a report there is nothing to redeem.
  expect(await settle(me, 'a')).toMatchObject({ type: 'error' })
  // The counter never yields -1, so these two reports are the same video and pay once.
  await watch(3, 'signin_ad', -1)
  await watch(3, 'signin_ad', -1)
  // The report belongs to member 3; another member can't redeem it.
  expect(await settle(other, 'a')).toMatchObject({ type: 'error' })
  const paid = await settle(me, 'a')
  // The full rate is 2500 cents, or 25 tickets, on top of the 30 that the member starts with.
  expect(paid.data).toEqual({ reward: 25, balance: 55, today_watched: 1, rest_remaining_seconds: 0 })
  // The same nonce returns the earlier payment, while a new one needs another reported video.
  expect((await settle(me, 'a')).data).toEqual(paid.data)
  expect(await settle(me, 'b')).toMatchObject({ type: 'error' })
  // A video only pays for the page that showed it: `provider_ad` is refused for the default source
  // and accepted for `provider`.
  await watch(3, 'provider_ad')
  expect(await settle(me, 'b')).toMatchObject({ type: 'error' })
  expect(await settle(me, 'b', { source: 'provider' })).toMatchObject({ type: 'success' })
})

it('enforces a break after five videos and the daily limit of ten, also for simultaneous requests', async () => {
  // Moves the rewards into the past, which ends the break. Their `day` stays the same, so they
  // still count towards today's limit.
  const isOver = () => app.data.db.update(videoRewards).set({ addtime: 1 }).run()
  // More films than the ten that can be paid, so that refusals come from the limits and not from
  // missing reports.
  for (let film = 0; film < 14; film++)
    await watch(3)
  const five = await Promise.all(['1', '2', '3', '4', '5', '6'].map(nonce => settle(me, nonce)))
  expect(five.filter(({ type }) => type === 'success')).toHaveLength(5)
  // Five paid videos start a break of 300 seconds; the margin allows for a slow run.
  expect(five.find(({ type }) => type === 'error')?.data?.rest_remaining_seconds).toBeGreaterThan(290)
  isOver()
  // Five of the seven fill up the daily ten.
  const rest = await Promise.all(['a', 'b', 'c', 'd', 'e', 'f', 'g'].map(nonce => settle(me, nonce)))
  expect(rest.filter(({ type }) => type === 'success')).toHaveLength(5)
  isOver()
  expect((await settle(me, 'h')).message).toBe('今日观看次数已用完，请明天再来')
})

it('limits the rewards of a device, and respects the settings of the site', async () => {
  // Twenty rewards of another member use up the daily quota of the shared device. The `sv` locale
  // writes the date as YYYY-MM-DD.
  const paid = { uid: 9, source: 'signin', cents: 1, day: new Date().toLocaleDateString('sv'), device: 'phone-of-3', address: '', addtime: 1 }
  for (let nonce = 0; nonce < 20; nonce++)
    app.data.add(videoRewards, { ...paid, nonce: String(nonce) })
  await watch(3)
  expect((await settle(me, 'a')).data).toEqual({ multi_blocked: 1 })
  changeSite(app.data, { videosNeedRealname: true })
  // Another device id avoids the device limit, which leaves the missing real name as the reason.
  expect((await settle(me, 'a', { device_id: 'another-phone' })).data).toEqual({ need_realname: 1 })
  changeSite(app.data, { videosNeedRealname: false, adverts: false })
  expect(await settle(me, 'a', { device_id: 'another-phone' })).toMatchObject({ type: 'error', message: '当前暂未开放观看广告' })
})

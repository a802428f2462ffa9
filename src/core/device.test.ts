/*
 * Tests the position lookup, the reverse geocoding and the opening of shared articles. The
 * platform modules are mocked, but storage and events are real, so a test can plant a stored
 * position and listen for the event.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { on } from '@/platform/events'
import { request } from '@/platform/http'
import { currentPosition } from '@/platform/location'
import { openPage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { getpos, openWechatArticle, reverseGeocode } from './device'
import { showShortMessage } from './shortMessage'

vi.mock('@/platform/http', () => ({ request: vi.fn() }))
vi.mock('@/platform/location', () => ({ currentPosition: vi.fn(), openLocation: vi.fn(), chooseLocation: vi.fn() }))
vi.mock('@/platform/pages', () => ({ openPage: vi.fn(async () => {}), pageStack: { value: [] } }))
vi.mock('@/platform/device', () => ({ openBrowser: vi.fn(), copyText: vi.fn() }))
vi.mock('@/platform/ui', () => ({ hideMask: vi.fn(), showModal: vi.fn() }))
vi.mock('./shortMessage', () => ({ showShortMessage: vi.fn() }))

beforeEach(() => {
  // The call counts below are exact, so calls from an earlier test must not add to them.
  vi.clearAllMocks()
  // A position left by another test would be returned without asking the phone.
  storage.remove('getMyLocation')
})

it('asks the phone for a position when the last one is too old', async () => {
  const heard = vi.fn()
  const stop = on('getLocation', heard)
  vi.mocked(currentPosition).mockResolvedValue({ lat: 3, lng: 4 })

  storage.set('getMyLocation', { lat: 1, lng: 2, expireAt: Date.now() + 60000 })
  expect(await getpos()).toMatchObject({ lat: 1, lng: 2 })
  expect(currentPosition).not.toHaveBeenCalled()

  // One minute past its expiry, the stored position no longer counts, and the fresh one replaces
  // it in storage.
  storage.set('getMyLocation', { lat: 1, lng: 2, expireAt: Date.now() - 60000 })
  expect(await getpos()).toMatchObject({ lat: 3, lng: 4 })
  expect(storage.get('getMyLocation')).toMatchObject({ lat: 3, lng: 4 })
  // The event fires for a stored position as well as for a fresh one.
  expect(heard).toHaveBeenCalledTimes(2)
  stop()
})

it('names the city of a municipality after its province', async () => {
  const reply = (data: unknown) => ({ status: 200, data, headers: new Headers() })
  vi.mocked(request).mockResolvedValueOnce(reply({ status: 0, result: { ad_info: { province: '北京市', city: '', district: '东城区' } } }))
  // Longitude comes first in the arguments. The empty city falls back to the province, so 北京市
  // appears twice.
  expect(await reverseGeocode(116, 39)).toEqual(['北京市', '北京市', '东城区'])
  // The HTTP status is 200 here too; the failure is in the body, whose message ends up behind the
  // prefix that reverseGeocode adds.
  vi.mocked(request).mockResolvedValueOnce(reply({ status: 121, message: 'quota' }))
  await expect(reverseGeocode(116, 39)).rejects.toThrow('逆地理编码失败: quota')
})

it('opens a shared article as it is, but nothing other than a web address', async () => {
  await openWechatArticle('https://a.test/s?x=1&y=2')
  // The address is encoded as a whole, so its own `&y=2` can't be taken for a parameter of the
  // page.
  expect(openPage).toHaveBeenCalledWith('/pages/web/index', 'push', { url: 'https%3A%2F%2Fa.test%2Fs%3Fx%3D1%26y%3D2', raw: 1 })
  await openWechatArticle('javascript:alert(1)')
  // Still the one call from the first address: the second is turned down before any page opens.
  expect(openPage).toHaveBeenCalledTimes(1)
  expect(showShortMessage).toHaveBeenCalledWith('文章链接无效')
})

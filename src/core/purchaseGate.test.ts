/*
 * Checks when iOS purchases are stopped, which web addresses may be offered instead, and what the
 * member then gets to see. Device and replies are mocked, with a member who always accepts.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { openBrowser } from '@/platform/device'
import { guardIosProductPayment, IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE, normalizeHttpsWebPurchaseUrl, resolveIosAppProductPaymentDisabled } from './purchaseGate'
import { confirm, toast } from './replies'
import { state } from './state'

vi.mock('@/platform/device', () => ({ openBrowser: vi.fn(() => true), systemInfo: () => ({ osName: 'ios' }) }))
vi.mock('./replies', () => ({ confirm: vi.fn(async () => true), toast: vi.fn() }))

// The state is shared by the tests, and one of them switches the device to Android.
beforeEach(() => {
  vi.clearAllMocks()
  state.system = { ...state.system, iosProductPaymentDisabled: true }
  state.device = 'ios'
})

it.each([
  [true, 'ios', true],
  [1, 'iPhone ', true],
  [' YES ', 'ipad', true],
  ['2', 'ios', false],
  [undefined, 'ios', false],
  [true, 'android', false],
  [true, 'ios 17', false],
])('switch %j on %s: %s', (disabled, osName, gate) => {
  expect(resolveIosAppProductPaymentDisabled({ disabled, osName, platform: 'app' })).toBe(gate)
})

// Addresses are compared after decoding and in lower case, which catches %2F and ProxyPay. The
// broken escape makes decoding throw, which also gives an empty text.
it.each([
  [' https://shop.test/buy?x=1 ', 'https://shop.test/buy?x=1'],
  ['http://shop.test/buy', ''],
  ['https://shop.test/credit%2Fpay', ''],
  ['https://shop.test/?r=ProxyPay', ''],
  ['https://shop.test/%E0%A4%A', ''],
  ['shop', ''],
  [undefined, ''],
])('web purchase address %j', (address, url) => expect(normalizeHttpsWebPurchaseUrl(address)).toBe(url))

it('stops a purchase and says where to buy', async () => {
  expect(guardIosProductPayment()).toBe(true)
  expect(toast).toHaveBeenCalledWith(IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE)

  expect(guardIosProductPayment({ webUrl: 'https://shop.test/' })).toBe(true)
  // The guard returns before the question is answered, so the browser opens a little later.
  await vi.waitFor(() => expect(openBrowser).toHaveBeenCalledWith('https://shop.test/'))

  state.device = 'android'
  expect(guardIosProductPayment({ webUrl: 'https://shop.test/' })).toBe(false)
  // The one call is from iOS; on Android nothing was asked.
  expect(confirm).toHaveBeenCalledTimes(1)
})

/*
 * Decides whether product purchases are disabled in the iOS app and, if so, leads the member to a
 * web page instead. The decision needs the configured switch, the app platform and an iOS device
 * name together. The guard answers its caller at once, while the question and the opening of the
 * browser follow asynchronously.
 */
import { openBrowser, systemInfo } from '@/platform/device'
import type { SystemConfig } from './configuration.dto'
import { confirm, toast } from './replies'
import { state } from './state'

export const IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE = 'iOS App 暂不支持站内商品购买，请前往网页端购买'

const iosNames = ['ios', 'iphone', 'ipad', 'ipod']
/** Addresses that would pay an order of the app on the web. */
const refusedPaths = ['credit/pay', 'credit.submit', 'credit/submit', 'proxyinvite', 'proxypay']

function isOn(value: unknown) {
  // Configured values may be booleans, numbers or texts, so true, 1 and ' YES ' all count as on,
  // while 2 and a missing value do not.
  return ['1', 'true', 'on', 'yes'].includes(String(value ?? '').trim().toLowerCase())
}

export function resolveIosAppProductPaymentDisabled(options: { disabled: unknown, platform: string, osName: string }): boolean {
  // The name must match as a whole: 'iPhone ' does, 'ios 17' does not.
  return isOn(options.disabled) && options.platform === 'app' && iosNames.includes(options.osName.trim().toLowerCase())
}

export function currentIosAppProductPaymentDisabled(
  system: Partial<Pick<SystemConfig, 'iosProductPaymentDisabled'>> = {},
  { platform = 'app', osName = systemInfo().osName as string } = {},
): boolean {
  return resolveIosAppProductPaymentDisabled({ disabled: system.iosProductPaymentDisabled, platform, osName })
}

/** The normalised address; empty when the app may not link to it. */
export function normalizeHttpsWebPurchaseUrl(address: unknown): string {
  try {
    // Anything but a text becomes an empty address, on which URL throws, so the result is empty.
    const url = new URL(typeof address === 'string' ? address.trim() : '')
    // Decoding comes first, so that credit%2Fpay is recognised as credit/pay.
    const target = decodeURIComponent(url.pathname + url.search).toLowerCase()
    const isAllowed = url.protocol === 'https:' && !refusedPaths.some(path => target.includes(path))
    return isAllowed ? url.href : ''
  }
  catch {
    return ''
  }
}

export function isIosAppProductPaymentDisabled(): boolean {
  return currentIosAppProductPaymentDisabled(state.system, { platform: 'app', osName: state.device })
}

export function openIosWebPurchase(address: string): boolean {
  const url = normalizeHttpsWebPurchaseUrl(address)
  return url !== '' && openBrowser(url)
}

/** To be called before every paid action. True when purchases are disabled; the member has then seen where to buy instead. */
export function guardIosProductPayment({ message, webUrl }: { message?: string, webUrl?: string } = {}): boolean {
  if (!isIosAppProductPaymentDisabled())
    return false

  const text = message || IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE
  const url = normalizeHttpsWebPurchaseUrl(webUrl)
  // An unusable address is treated like a missing one: the member sees just the text.
  if (url)
    void offerWebPurchase(text, url)
  else
    toast(text)
  // This doesn't wait for the member's answer, so the caller must stop the purchase on true.
  return true
}

async function offerWebPurchase(message: string, url: string) {
  const accepted = await confirm(message, '网页端购买', { confirmText: '前往网页端', cancelText: '取消' })
  // Declining ends it silently. The text appears again only if the browser could not be opened.
  if (accepted && !openIosWebPurchase(url))
    toast(message)
}

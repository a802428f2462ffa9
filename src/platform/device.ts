import { frameRect } from './frame'
import { osName } from './osName'

export { dial, openBrowser } from './browser'
export { appAuthorizations, onPermissionRequest, openAppSettings, type PermissionKind } from './permissions'

/** The insets for notch, rounded corners and home bar, which are only available through CSS. */
function safeAreaInsets() {
  const probe = document.createElement('div')
  probe.style.cssText = 'position:fixed;visibility:hidden;'
    + 'padding:env(safe-area-inset-top) env(safe-area-inset-right) env(safe-area-inset-bottom) env(safe-area-inset-left)'
  document.body.append(probe)
  const style = getComputedStyle(probe)
  const [top = 0, right = 0, bottom = 0, left = 0]
    = [style.paddingTop, style.paddingRight, style.paddingBottom, style.paddingLeft].map(value => Number.parseFloat(value) || 0)
  probe.remove()
  return { top, right, bottom, left }
}

/** Sizes refer to the app's frame, which is narrower than a wide display. */
export function systemInfo() {
  const { width, height } = frameRect()
  const insets = safeAreaInsets()
  return {
    osName: osName(),
    screenWidth: width,
    screenHeight: height,
    windowWidth: width,
    windowHeight: height,
    statusBarHeight: insets.top,
    windowTop: 0,
    safeAreaInsets: insets,
    safeArea: {
      top: insets.top,
      left: insets.left,
      right: width - insets.right,
      bottom: height - insets.bottom,
      width: width - insets.left - insets.right,
      height: height - insets.top - insets.bottom,
    },
  }
}

export interface NetworkStatus {
  isConnected: boolean
  /** "none", "wifi", "cellular" and so on; "unknown" where the browser doesn't tell */
  networkType: string
}

export function isOnline(): boolean {
  return navigator.onLine
}

function networkStatus(): NetworkStatus {
  const { connection } = navigator as Navigator & { connection?: { type?: string } }
  return { isConnected: isOnline(), networkType: isOnline() ? connection?.type ?? 'unknown' : 'none' }
}

export function onNetworkChange(fn: (status: NetworkStatus) => void): () => void {
  const report = () => fn(networkStatus())
  window.addEventListener('online', report)
  window.addEventListener('offline', report)
  return () => {
    window.removeEventListener('online', report)
    window.removeEventListener('offline', report)
  }
}

/** False when the phone can't vibrate. */
export async function vibrate(ms = 400): Promise<boolean> {
  // eslint-disable-next-line compat/compat -- used only where it exists
  return navigator.vibrate?.(ms) ?? false
}

export async function copyText(text: string): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
  }
  catch {
    // The clipboard API may be missing on an insecure page or be forbidden; the old command may still work.
    if (!copySelection(text))
      throw new Error('The clipboard is not available')
  }
}

function copySelection(text: string): boolean {
  const field = document.createElement('textarea')
  field.value = text
  field.readOnly = true
  field.style.cssText = 'position:fixed;top:0;opacity:0'
  document.body.append(field)
  field.select()
  const copied = document.execCommand('copy')
  field.remove()
  return copied
}

/** The number on the app's icon; 0 takes it away. */
export function setBadge(count: number): void {
  // eslint-disable-next-line compat/compat -- used only where it exists
  navigator.setAppBadge?.(count).catch(() => {})
}

/** Closes the app. Browsers seldom let a tab close itself; then `instead` is called. */
export function leaveApp(instead: () => void): void {
  window.close()
  if (!window.closed)
    instead()
}

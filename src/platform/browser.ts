import { hasUserActivation } from './userActivation'

/** Schemes that would run or read something inside the app instead of leaving it. */
const insideSchemes = ['javascript:', 'vbscript:', 'data:', 'blob:', 'file:', 'filesystem:', 'about:', 'view-source:']

/** Parses like the browser: leading blanks, control characters and line breaks are removed, and the scheme is in lower case. */
function parse(address: string): URL | undefined {
  try {
    return new URL(address)
  }
  catch {
    return undefined
  }
}

function handOver(address: string) {
  const link = document.createElement('a')
  link.href = address
  link.rel = 'noopener'
  link.click()
}

/** Opens an address in the system's browser, or in the app of its scheme. False when that isn't possible. */
export function openBrowser(address: string): boolean {
  const url = parse(address)
  if (!url || insideSchemes.includes(url.protocol))
    return false
  if (url.protocol !== 'http:' && url.protocol !== 'https:') {
    handOver(url.href)
    return true
  }
  // With "noopener" the browser doesn't report whether the window has opened. It opens only shortly after a touch.
  const allowed = hasUserActivation()
  window.open(url.href, '_blank', 'noopener')
  return allowed
}

export function dial(number: string | number): void {
  const digits = String(number).replace(/[^\d+*#,;]/g, '')
  if (digits)
    handOver(`tel:${encodeURIComponent(digits)}`)
}

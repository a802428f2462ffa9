/** Addresses that would run or read something within the app instead of leaving it. */
const insideSchemes = ['javascript:', 'vbscript:', 'data:', 'blob:', 'file:', 'filesystem:', 'about:', 'view-source:']

/** Read as the browser reads it: without leading blanks, control characters and line breaks, in lower case. */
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

/** Hands an address to the system's browser, or to the app that its scheme names; false when it can't be handed over. */
export function openBrowser(address: string): boolean {
  const url = parse(address)
  if (!url || insideSchemes.includes(url.protocol))
    return false
  if (url.protocol !== 'http:' && url.protocol !== 'https:') {
    handOver(url.href)
    return true
  }
  // With "noopener" the browser doesn't tell whether it has opened the window; it does so only soon after a touch.
  const allowed = navigator.userActivation?.isActive ?? true
  window.open(url.href, '_blank', 'noopener')
  return allowed
}

export function dial(number: string | number): void {
  const digits = String(number).replace(/[^\d+*#,;]/g, '')
  if (digits)
    handOver(`tel:${encodeURIComponent(digits)}`)
}

import { credentialsFor } from '@/core/credentials'

/** The URL of a payment page with the order's number. The member's token is added only over a secure connection to the site itself. */
export function paymentPageUrl(page: string, tid: string): string {
  const { protocol, hostname } = new URL(page, location.href)
  const isPrivate = protocol === 'https:' || ['localhost', '127.0.0.1'].includes(hostname)
  const { authkey } = isPrivate ? credentialsFor(page) : {}
  // Behind a "#" the server would see neither, and the browser would carry both on to the next site. Only a page that has
  // its query there reads them there.
  const [address = '', ...place] = page.split(/(?=#[^?]*$)/)
  return `${address}&tid=${encodeURIComponent(tid)}${authkey ? `&authkey=${encodeURIComponent(authkey)}` : ''}${place.join('')}`
}

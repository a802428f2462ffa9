import { credentialsFor } from '@/core/credentials'

/** A payment page's address with the order, and with the member's token where only the site itself reads it. */
export function paymentPageUrl(page: string, tid: string): string {
  const { protocol, hostname } = new URL(page, location.href)
  const isPrivate = protocol === 'https:' || ['localhost', '127.0.0.1'].includes(hostname)
  const { authkey } = isPrivate ? credentialsFor(page) : {}
  return `${page}&tid=${encodeURIComponent(tid)}${authkey ? `&authkey=${encodeURIComponent(authkey)}` : ''}`
}

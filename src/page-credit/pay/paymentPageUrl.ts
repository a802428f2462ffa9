import { credentialsFor } from '@/core/credentials'

const withPair = (address: string, name: string, value: string) => `${address}${address.includes('?') ? '&' : '?'}${name}=${encodeURIComponent(value)}`

/** The URL of a payment page with the order's number. The member's token is added only over a secure connection to the site itself. */
export function paymentPageUrl(page: string, tid: string): string {
  const { protocol, hostname } = new URL(page, location.href)
  const isPrivate = protocol === 'https:' || ['localhost', '127.0.0.1'].includes(hostname)
  const { authkey } = isPrivate ? credentialsFor(page) : {}
  const [address = '', place = ''] = page.split(/(?=#)/)
  // Some pages have their query behind the "#". The token may not stand there: browsers would carry it on to other sites.
  const isBehind = place.includes('?')
  const order = isBehind ? address : withPair(address, 'tid', tid)
  return (authkey ? withPair(order, 'authkey', authkey) : order) + (isBehind ? withPair(place, 'tid', tid) : place)
}

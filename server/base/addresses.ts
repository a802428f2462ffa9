/**
 * The host that stored addresses name. Members reach the server under different addresses (this machine, the
 * network, a proxy), so what leaves carries the reader's, and what comes in is turned back.
 */
export const STORED_ORIGIN = 'http://here.invalid'

export const STATIC_PATH = '/addons/velmora/static/'
export const staticUrl = (path: string) => `${STORED_ORIGIN}${STATIC_PATH}${path}`
/** Of an upload; the files of sample members and videos from elsewhere are named by their address. */
export const attachmentUrl = (path: string) => /^https?:/.test(path) ? path : `${STORED_ORIGIN}/attachment/${path}`

/** The same back again; a path stays as it is. */
export function attachmentPath(address: string): string {
  const folder = attachmentUrl('')
  return address.startsWith(folder) ? address.slice(folder.length) : address
}

/** The address under which the sender of a request knows the server. */
export function originOf(request: Pick<Request, 'url' | 'headers'>): string {
  const url = new URL(request.url)
  const proxied = request.headers.get('x-forwarded-proto')?.split(',')[0]?.trim()
  const scheme = proxied === 'https' || proxied === 'http' ? proxied : url.protocol.slice(0, -1)
  return `${scheme}://${url.host}`
}

/** Where a request comes from; a proxy on this machine says for whom it asks. */
export function clientAddressOf(request: Request, peer = ''): string {
  const isProxy = /^(?:127\.|::1$|::ffff:127\.)/.test(peer)
  return (isProxy && request.headers.get('x-forwarded-for')?.split(',').at(-1)?.trim()) || peer
}

export const withRequestOrigin = (text: string, origin: string) => text.replaceAll(STORED_ORIGIN, origin)
export const withStoredOrigin = (text: string, origin: string) => text.replaceAll(origin, STORED_ORIGIN)

/**
 * The placeholder origin of stored addresses. Members reach the server under different origins (localhost, the local
 * network, a proxy), so replies get the origin of the request, and requests are converted back.
 */
export const STORED_ORIGIN = 'http://here.invalid'

export const STATIC_PATH = '/addons/velmora/static/'
export const staticUrl = (path: string) => `${STORED_ORIGIN}${STATIC_PATH}${path}`
/** The address of an upload by its path. Files of sample members are stored with their whole address already. */
export const attachmentUrl = (path: string) => /^https?:/.test(path) ? path : `${STORED_ORIGIN}/attachment/${path}`

/** The reverse of `attachmentUrl`; a path stays as it is. */
export function attachmentPath(address: string): string {
  const folder = attachmentUrl('')
  return address.startsWith(folder) ? address.slice(folder.length) : address
}

/** The origin under which the client reached the server, also behind a proxy. */
export function originOf(request: Pick<Request, 'url' | 'headers'>): string {
  const url = new URL(request.url)
  const proxied = request.headers.get('x-forwarded-proto')?.split(',')[0]?.trim()
  const scheme = proxied === 'https' || proxied === 'http' ? proxied : url.protocol.slice(0, -1)
  return `${scheme}://${url.host}`
}

/** The client's IP address. The "x-forwarded-for" header only counts when a proxy on this machine has set it. */
export function clientAddressOf(request: Request, peer = ''): string {
  const isProxy = /^(?:127\.|::1$|::ffff:127\.)/.test(peer)
  return (isProxy && request.headers.get('x-forwarded-for')?.split(',').at(-1)?.trim()) || peer
}

export const withRequestOrigin = (text: string, origin: string) => text.replaceAll(STORED_ORIGIN, origin)
export const withStoredOrigin = (text: string, origin: string) => text.replaceAll(origin, STORED_ORIGIN)

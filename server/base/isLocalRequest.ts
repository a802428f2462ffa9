import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'

const localAddresses = ['127.0.0.1', '::1', '::ffff:127.0.0.1']
const localNames = ['localhost', '127.0.0.1', '[::1]']
const proxyHeader = /^(?:forwarded|via|x-real-ip|x-forwarded-.*)$/

/** Whether a program on this machine sent the request: not another host, a proxy, or a web page of another site. */
export function isLocalRequest(c: Context<{ Bindings: Partial<HttpBindings> }>): boolean {
  const incoming = c.env?.incoming
  // A connection that its sender has already closed has no address.
  const isFromHere = !incoming || localAddresses.includes(incoming.socket.remoteAddress ?? '')
  // A plain proxy_pass of nginx adds no header, but unlike browsers it speaks HTTP/1.0.
  const isProxied = incoming?.httpVersion === '1.0' || Object.keys(c.req.header()).some(name => proxyHeader.test(name))
  return isFromHere && !isProxied && localNames.includes(new URL(c.req.url).hostname)
}

import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'

const localAddresses = ['127.0.0.1', '::1', '::ffff:127.0.0.1']
const localNames = ['localhost', '127.0.0.1', '[::1]']

/** Whether a program on this machine sent the request: not another host, a proxy, or a web page of another site. */
export function isLocalRequest(c: Context<{ Bindings: Partial<HttpBindings> }>): boolean {
  const address = c.env?.incoming?.socket.remoteAddress
  return (!address || localAddresses.includes(address))
    && !c.req.header('x-forwarded-for')
    && localNames.includes(new URL(c.req.url).hostname)
}

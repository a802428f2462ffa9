import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'

const localAddresses = ['127.0.0.1', '::1', '::ffff:127.0.0.1']
const localNames = ['localhost', '127.0.0.1', '[::1]']

/** Only programs of this machine: no other host, no proxy, and no web page under a foreign name. */
export function isLocalRequest(c: Context<{ Bindings: Partial<HttpBindings> }>): boolean {
  const address = c.env?.incoming?.socket.remoteAddress
  return (!address || localAddresses.includes(address))
    && !c.req.header('x-forwarded-for')
    && localNames.includes(new URL(c.req.url).hostname)
}

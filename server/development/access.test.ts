/*
 * Checks who reaches the development routes. A direct request from this machine gets 200 on all
 * three paths, while a foreign address or host, HTTP 1.0 or a proxy's header gets 404.
 */
import { expect, it } from 'vitest'
import { start } from '../testing'

interface Sender {
  host?: string
  headers?: Record<string, string>
  remoteAddress?: string
  httpVersion?: string
}

const [app] = start()

/** The statuses of a tool, a simulated app and a simulated web page. */
function statusesFor(sender: Sender) {
  // An explicit `remoteAddress: undefined` replaces the default here, so that case tests a
  // connection whose address is unknown.
  const { host, headers, remoteAddress, httpVersion } = { host: 'localhost', remoteAddress: '127.0.0.1', httpVersion: '1.1', ...sender }
  return Promise.all(['/development/codes', '/development/payments', '/app/m/velmora/unipay'].map(async (path) => {
    const reply = await app.fetch(new Request(`http://${host}${path}`, { headers }), { incoming: { socket: { remoteAddress }, httpVersion } })
    return reply.status
  }))
}

it('tools and simulations answer a program on this machine', async () => {
  expect(await statusesFor({})).toEqual([200, 200, 200])
})

// The proxy headers are sent empty, so their mere presence has to be enough for a refusal.
it.each<Sender>([
  { remoteAddress: '192.168.1.7' },
  { remoteAddress: undefined },
  { host: 'elsewhere.example' },
  { httpVersion: '1.0' },
  ...['Forwarded', 'Via', 'X-Real-IP', 'X-Forwarded-For', 'X-Forwarded-Proto'].map(name => ({ headers: { [name]: '' } })),
])('they don\'t answer %o', async (sender) => {
  expect(await statusesFor(sender)).toEqual([404, 404, 404])
})

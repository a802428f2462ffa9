/*
 * Pins down the exact addresses built from a fixed site configuration, and the reading of query
 * parameters. The system state is reset before each test, because one of them changes the root for
 * static files.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { encodeurl, serveUrl, staticUrl, url, urlParams } from './addresses'
import { defaultSystem, state } from './state'

vi.mock('@/siteConfig', () => ({ siteConfig: { siteroot: 'https://app/app/', uniacid: 3 } }))

beforeEach(() => { state.system = defaultSystem })

// Only the first slash of a route becomes a dot: "a/b/c" gives "a.b/c". An empty route adds
// neither `r` nor `unifrom`, and full addresses and those starting with a slash stay as they are.
it.each([
  ['', 'api', 'https://app/api/m/velmora?i=3'],
  ['dialog/postchat', 'api', 'https://app/api/m/velmora?i=3&r=dialog.postchat&unifrom=app'],
  ['a/b/c', 'api', 'https://app/api/m/velmora?i=3&r=a.b/c&unifrom=app'],
  ['member.bot.config', 'api', 'https://app/api/m/velmora?i=3&r=member.bot.config&unifrom=app'],
  ['web', 'mobile', 'https://app/app/m/velmora/mobile?i=3&r=web&unifrom=app'],
  ['https://else.test/x', 'api', 'https://else.test/x'],
  ['/web/index.php?c=1', 'api', '/web/index.php?c=1'],
])('the address of %j (%s)', (route, kind, address) => expect(url(route, kind)).toBe(address))

it('addresses content modules, and static files below the root that the server names', () => {
  expect(serveUrl('varezi', 'list')).toBe('https://app/api/server/varezi/list?i=3')
  expect(staticUrl('a.png')).toBe('https://app/addons/velmora/static/a.png')
  state.system = { ...defaultSystem, siteroot: 'https://cdn.test/' }
  expect(staticUrl('a.png')).toBe('https://cdn.test/addons/velmora/static/a.png')
  expect(staticUrl('http://x/a.png')).toBe('http://x/a.png')
})

// Only the first colon and the first question mark are escaped here, but all slashes and equals
// signs.
it('escapes an address for the query of another', () =>
  expect(encodeurl('a://b:c/d?e=1&f=2?')).toBe('a%3A%2F%2Fb:c%2Fd%3Fe%3D1%26f%3D2?'))

// A value ends at a second "=", and what follows a second "?" isn't read. A key without a value is
// undefined, like a missing one.
it.each([
  ['p?a=1&b=2', 'b', '2'],
  ['p?a=1?b=2', 'b', undefined],
  ['p?a=1=3', 'a', '1'],
  ['p?a', 'a', undefined],
  ['p', 'a', undefined],
])('in %j the key %s is %j', (address, key, value) => expect(urlParams(address, key)).toBe(value))

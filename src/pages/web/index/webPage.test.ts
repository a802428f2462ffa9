/*
 * Checks how web addresses become frame addresses, which parts of an address may be shared, and
 * which messages the app obeys. The first cases call `webTarget` directly, while the later ones
 * mount a small test page, because the composables need page hooks. Tests that need a member set
 * uid and token themselves, after the shared reset.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { shallowRef } from 'vue'
import { core } from '@/core'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { useWebMessages } from './useWebMessages'
import { useWebPage } from './useWebPage'
import { webTarget } from './webTarget'

const entry = (target: string) => `${core.url('web', 'mobile')}&url=${target}`

// With uid 0 `webTarget` appends no `authkey`, so the table below can compare whole addresses.
beforeEach(() => {
  core.userinfo = { ...core.userinfo, uid: 0, token: '' }
})

// Each row holds the opener's address, the encoded target within the entry, and the plain address.
// Decoding stops once the scheme is readable: `https%253A…` takes two rounds, whereas `?b=%20`
// stays as it is and is encoded to `%2520`.
it.each([
  ['https://a.test/x', 'https%3A%2F%2Fa.test%2Fx', 'https://a.test/x'],
  ['https://a.test/?b=1', 'https%3A%2F%2Fa.test%2F%3Fb%3D1', 'https://a.test/?b=1'],
  ['https%3A%2F%2Fa.test%2F%3Fb%3D1', 'https%3A%2F%2Fa.test%2F%3Fb%3D1', 'https://a.test/?b=1'],
  ['https://a.test/?b=%20', 'https%3A%2F%2Fa.test%2F%3Fb%3D%2520', 'https://a.test/?b=%20'],
  ['https%3A%2F%2Fa.test%2F#%2Foffer', 'https%3A%2F%2Fa.test%2F%23%2Foffer', 'https://a.test/#/offer'],
  ['https%253A%252F%252Fa.test%252F%E4%BD%A0', 'https%3A%2F%2Fa.test%2F%E4%BD%A0', 'https://a.test/你'],
  ['https%3A%2F%2Fa.test%2F%3Fb%3D你+%2526', 'https%3A%2F%2Fa.test%2F%3Fb%3D%E4%BD%A0%2B%2526', 'https://a.test/?b=你+%26'],
  // A link to the entry would show a foreign page under the site's own name.
  [`${new URL('/app/m/velmora/mobile', location.href)}?r=web&url=https%3A%2F%2Fa.test`, 'https%3A%2F%2Fa.test', 'https://a.test'],
  [`${location.origin.toUpperCase()}//app/m/velmora/mobile?r=&r=web&url=https%3A%2F%2Fa.test`, 'https%3A%2F%2Fa.test', 'https://a.test'],
])('loads %s through the entry of the site', (url, target, nativeurl) => {
  expect(webTarget(url)).toEqual({ nativeurl, weburl: entry(target) })
})

it('passes the member’s token to the entry of the site, but never to a raw page', () => {
  core.userinfo = { ...core.userinfo, uid: 1, token: 'secret' }
  expect(webTarget('https://a.test')?.weburl).toBe(`${entry('https%3A%2F%2Fa.test')}&authkey=secret`)
  expect(webTarget('https://a.test', true)?.weburl).toBe('https://a.test')
  // Even a raw page must be http or https, and the encoded script address shows that this is
  // checked after decoding.
  expect([undefined, '', 'javascript:alert(1)', 'javascript%3Aalert(1)'].map(url => webTarget(url, true))).toEqual([undefined, undefined, undefined, undefined])
})

// The addresses are functions because the table is built before the test sets the token; the entry
// address would otherwise lack its `authkey`.
it.each([
  ['the entry itself, which embeds the page', () => webTarget('https://a.test/?b=1')!.weburl, 'https://a.test/?b=1'],
  ['a page of the site', () => `${location.origin}/x?id=5&authkey=secret&a=%20&&k#/y?t=secret`, `${location.origin}/x?id=5&a=%20&&k#/y`],
  ['a place in a page', () => `${location.origin}/x#top&authkey=secret&a=1`, `${location.origin}/x#top&a=1`],
  ['parts that only resemble the session', () => `${location.origin}/x?id=1507&n=15secrets&s=15#secret`, `${location.origin}/x?id=1507&n=15secrets`],
  ['a page with a way back', () => `${location.origin}/x?id=5&back=${encodeURIComponent('/?authkey=old')}`, `${location.origin}/x?id=5`],
])('shares no session while the frame shows %s', async (_, address, shared) => {
  core.userinfo = { ...core.userinfo, uid: 1, token: 'secret' }
  // Makes 15 a session value. In the row with look-alikes `s=15` and `#secret` must go, while
  // `1507` and `15secrets` only contain such values and stay.
  storage.set('velmora_active_session_id', '15')
  let page!: ReturnType<typeof useWebPage>
  await openTestPage({
    setup() {
      page = useWebPage()
      return () => null
    },
  }, { url: encodeURIComponent('https://a.test/?b=1') })
  // Stands in for the loaded document with just the fields that `arrive` reads. For the entry
  // address `arrive` keeps the address from `onLoad`; for the others it takes this one.
  page.frame.value = { contentDocument: { location: { href: address() }, title: '' } } as HTMLIFrameElement
  page.arrive()
  expect(page.nativeurl.value).toBe(shared)
})

it('accepts messages only from the site’s own page in the frame', async () => {
  // An empty object is enough, since the source is only compared by identity.
  const view = {} as Window
  const navito = vi.spyOn(core, 'navito').mockReturnValue(undefined)
  await openTestPage({
    setup() {
      useWebMessages(shallowRef({ contentWindow: view } as HTMLIFrameElement))
      return () => null
    },
  })
  // The fields are assigned to a plain `Event` because those of a `MessageEvent` are read-only
  // getters. `from` comes last and so overrides the valid sender.
  const post = (detail: unknown, from: { source?: unknown, origin?: string } = {}) =>
    window.dispatchEvent(Object.assign(new Event('message'), { source: view, origin: location.origin, data: { name: 'postMessage', detail }, ...from }))
  const chat = { eventName: 'velmoraDialog', data: { chatid: 2 } }

  // One condition is broken at a time: a foreign origin, a sandboxed one, the wrong window, and
  // finally a missing event name.
  post(chat, { origin: 'https://a.test' })
  post(chat, { origin: 'null' })
  post(chat, { source: window })
  post({ data: { page: 'member/index' } })
  expect(navito).not.toHaveBeenCalled()

  // The same message from the right sender passes, so the refusals above were due to the sender.
  // The missing `chatType` becomes `normal`.
  post(chat)
  expect(navito).toHaveBeenLastCalledWith('dialog/index', { cid: 2, type: 'normal' }, 1)
  // An inherited name must not count as an action; the page in the data opens instead, with the
  // default mode 0.
  post({ eventName: 'constructor', data: { page: 'member/index', param: { uid: 5 } } })
  expect(navito).toHaveBeenLastCalledWith('member/index', { uid: 5 }, 0)
})

/*
 * Checks which page and query the app starts with for a given address and history state. The
 * launch module reads both once, on import, so startAt sets them first and then loads a fresh
 * copy.
 */
import { expect, it, vi } from 'vitest'

async function startAt(address: string, state: unknown = null) {
  vi.resetModules()
  history.replaceState(state, '', address)
  const { launchQuery, launchTarget } = await import('./launch')
  const { registerPages } = await import('./pages')
  registerPages([{ path: 'pages/index/index' }, { path: 'page-member/index' }], {}, { home: 'pages/index/index', defaultTitle: '' })
  return { target: launchTarget(), query: launchQuery() }
}

const member = (query: Record<string, string>) => ({ path: 'page-member/index', query })

// Values are decoded once: %252F becomes %2F, and a malformed escape stays as it is. Unregistered
// paths give no target.
it.each([
  ['/', undefined, {}],
  ['/?fromuid=5&state=a%26b', undefined, { fromuid: '5', state: 'a&b' }],
  ['/#/pages/index/index?fromuid=5', undefined, { fromuid: '5' }],
  ['/?fromuid=5#/page-member/index?uid=7&rd=%252Fpages', member({ uid: '7', rd: '%2Fpages' }), { fromuid: '5' }],
  ['/#/page-member/index?uid=%E0%A4%A', member({ uid: '%E0%A4%A' }), {}],
  ['/#/page-member/../secret', undefined, {}],
  ['/#//evil.example/', undefined, {}],
])('reads %s', async (address, target, query) => {
  expect(await startAt(address)).toEqual({ target, query })
})

it('restores the exact page after a reload', async () => {
  const place = { level: 2, path: 'page-member/index', query: { uid: '7' } }
  // The history state holds uid 7 and wins over the 8 in the address.
  expect((await startAt('/#/page-member/index?uid=8', place)).target).toEqual(member({ uid: '7' }))
})

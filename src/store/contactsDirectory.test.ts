/*
 * Tests the directory of friends against a small server made of `friends`, `revision` and
 * `delayed`. replyTo() logs each request in `requests` and answers from the current values, so a
 * test changes the server by assigning them. startApp() creates a new store with empty memory,
 * while storage keeps its content until the next test.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { CallFailed } from '@/core/callFailed'
import { get } from '@/core/requests'
import { storage } from '@/platform/storage'
import { accountChanged } from './accountChange'
import { createContactsModule } from './contactsDirectory'

vi.mock('@/core/requests', () => ({ get: vi.fn() }))

interface Query { revision?: string, known_revision?: string, letter?: string, limit?: number, after_fuid?: number, before_fuid?: number }

let directory: ReturnType<ReturnType<typeof createContactsModule>>
let friends: Record<string, number[]>
let revision: number
let requests: string[]
/** promises that delay the replies, by letter */
let delayed: Record<string, Promise<void>>

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at)
const settle = () => new Promise(resolve => setTimeout(resolve, 20))

/**
 * The page of a letter that the server would send: the uids strictly between the two limits.
 */
function window(letter: string, { limit = 200, after_fuid = 0, before_fuid = Infinity }: Query) {
  const all = friends[letter]!
  const fitting = all.filter(uid => uid > after_fuid && uid < before_fuid)
  // Going backward, the page has to end next to `before_fuid`, so the last uids are taken rather
  // than the first.
  const uids = before_fuid < Infinity ? fitting.slice(-limit) : fitting.slice(0, limit)
  // An empty page gets 0 for both ends; an empty letter then has nothing before or after it.
  const [first_fuid = 0, last_fuid = 0] = [uids[0], uids.at(-1)]
  const rows = uids.map(u => ({ u, l: letter, r: `${letter}${u}`, a: '' }))
  return { ok: true, stale: false, revision, l: letter, rows, first_fuid, last_fuid, has_before: first_fuid !== (all[0] ?? 0), has_after: last_fuid !== (all.at(-1) ?? 0), checksum: '0'.repeat(64) }
}

async function replyTo(route: string, query: Query) {
  const { letter = '', known_revision, after_fuid, before_fuid } = query
  // Logs a page as "A,200" and the manifest as "manifest 7" or "manifest cold". Limits that aren't
  // set are left out, so the first page of M is just "M".
  requests.push([letter, after_fuid, before_fuid].filter(Boolean).join() || `manifest ${known_revision ?? 'cold'}`)
  await delayed[letter]
  if (route === 'friend/contacts_window')
    return query.revision === String(revision) ? window(letter, query) : { ok: false, error: 'stale_revision', stale: true }
  // A client that already has the current revision gets neither buckets nor a first page.
  if (known_revision === String(revision))
    return { ok: true, stale: false, unchanged: true, revision }
  const buckets = Object.entries(friends).map(([l, { length: c }]) => ({ l, c }))
  return { ok: true, stale: false, unchanged: false, revision, total: buckets.reduce((sum, { c }) => sum + c, 0), buckets, page_size: 200, max_page_size: 500, first_window: buckets[0] ? window(buckets[0].l, {}) : null }
}

async function startApp() {
  setActivePinia(createPinia())
  // Without a runtime in the options, each store builds its own. The delay resolves at once, so
  // nothing waits for real time.
  directory = createContactsModule({ delay: async () => {} })()
  await directory.enter({ uid: 12, lifecycleOwner: 'page-2' })
  await settle()
  // On a slow machine, requests take longer than that.
  await vi.waitFor(() => expect(directory.runtimeMetrics().inflightRequestCount).toBe(0))
}

/**
 * Page keys start with the uid and the revision; without them, "A:i" is the first page of A and
 * "A:a:200" the one after uid 200.
 */
const pages = () => directory.segment.pageKeys.map(key => key.replace('12:7:', '')).join(' ')
/**
 * The rendered rows also contain other types, which are left out here.
 */
const uids = () => directory.renderRows.flatMap(row => row.rowType === 'contact' ? row.fuid : [])

beforeEach(async () => {
  friends = { A: range(1, 1001), M: range(1001, 1301), Z: range(2001, 2004) }
  revision = 7
  requests = []
  delayed = {}
  storage.clear()
  vi.mocked(get).mockReset().mockImplementation((route, query) => replyTo(route, query as Query))
  await startApp()
})

it('extends the list up to its limits, and caches the next page', async () => {
  // The first page has 200 friends, the next 500 (201 to 700) and the last 300, which makes 1000.
  expect([directory.total, pages(), directory.segment.contactCount, directory.activeLetter]).toEqual([1303, 'A:i A:a:200 A:a:700', 1000, 'A'])
  // The first page of A came with the manifest and needs no request. M is cached but not shown
  // yet.
  expect(requests).toEqual(['manifest cold', 'A,200', 'A,700', 'M'])
  expect([directory.isReady, directory.canLoadBefore, directory.canLoadAfter]).toEqual([true, false, true])

  await directory.loadAfter()
  // Keeping "A:a:200" as well would make 500 + 300 + 300 = 1100 contacts, so the pages at the
  // front go.
  expect([pages(), uids().at(0), uids().at(-1)]).toEqual(['A:a:700 M:i', 701, 1300])
  await settle()
  // Z is the last letter, so once its page is shown there is nothing left to load.
  expect([pages(), await directory.loadAfter(), directory.canLoadAfter]).toEqual(['A:a:700 M:i Z:i', false, false])
})

it('jumps to a letter, and loads the end of the letter before it', async () => {
  // No friend has the letter B, so the call changes nothing and isn't counted as a selection.
  expect([await directory.selectLetter({ letter: 'b' }), directory.intentId]).toEqual([false, 0])
  await directory.selectLetter({ letter: 'z' })
  expect([pages(), directory.activeLetter, directory.pendingLetter]).toEqual(['Z:i', 'Z', ''])
  await directory.loadBefore()
  // The limit is higher than any uid in `friends`, which gives the end of M.
  expect([pages(), uids().at(0), requests.includes('M,2147483647')]).toEqual(['M:b:2147483647 Z:i', 1001, true])
})

it('shows the letter that was selected last, in whatever order the replies arrive', async () => {
  let release = () => {}
  delayed.Z = new Promise(resolve => release = resolve)
  const slow = directory.selectLetter({ letter: 'Z' })
  await settle()
  expect([directory.pendingLetter, directory.loadingWindow]).toEqual(['Z', true])
  await directory.selectLetter({ letter: 'A' })
  // The flag is off although the request for Z is still open.
  expect([uids()[0], directory.loadingWindow]).toEqual([1, false])
  release()
  expect(await slow).toBe(false)
  expect([directory.activeLetter, directory.pendingLetter]).toEqual(['A', ''])
})

it('adds the page that the member scrolled to, even if it is prefetched at the same time', async () => {
  let release = () => {}
  delayed.M = new Promise(resolve => release = resolve)
  await directory.selectLetter({ letter: 'Z' })
  // Selecting Z has already started to prefetch the same page of M, so both calls wait for one
  // delayed reply.
  const before = directory.loadBefore()
  await directory.refresh()
  await settle()
  release()
  expect([await before, pages(), directory.loadingWindow]).toEqual([true, 'M:b:2147483647 Z:i', false])
})

it('opens offline at the letter that was selected last', async () => {
  await directory.selectLetter({ letter: 'M' })
  await settle()
  // Storage is written in the background, so the test waits for the letter to arrive there before
  // it restarts the app.
  await vi.waitFor(() => expect(JSON.stringify(storage.get('VelmoraContactsV2:manifest:12'))).toContain('"activeLetter":"M"'))
  vi.mocked(get).mockRejectedValue(new CallFailed('network'))
  await startApp()
  expect([pages(), directory.cacheRestored, directory.isReady]).toEqual(['M:i', true, true])
  expect([directory.error?.code, directory.retry]).toEqual(['contacts_network_failed', { visible: true, attempt: 3 }])

  vi.mocked(get).mockImplementation((route, query) => replyTo(route, query as Query))
  requests = []
  expect(await directory.refresh()).toBe(true)
  // The restored revision is sent along, so the server can answer that nothing has changed.
  expect([requests[0], directory.error, directory.retry.attempt, directory.activeLetter]).toEqual(['manifest 7', null, 0, 'M'])
})

it.each([
  ['an error message', { type: 'error', message: '稍后再试' }, { code: 'contacts_server_envelope', message: '稍后再试' }],
  ['another revision', { ok: true, stale: false, unchanged: true, revision: 9 }, { code: 'manifest_unchanged_revision_mismatch' }],
  ['an invalid reply', {}, { code: 'manifest_failed' }],
])('keeps the list when the server replies with %s', async (_, reply, error) => {
  // The reset also clears the calls counted so far; the single call expected below shows that such
  // replies aren't requested again.
  vi.mocked(get).mockReset().mockResolvedValue(reply)
  expect(await directory.refresh()).toBe(false)
  expect(directory.error).toMatchObject(error)
  expect([directory.loadingManifest, directory.total]).toEqual([false, 1303])
  expect(get).toHaveBeenCalledTimes(1)
})

it('loads the new list when any reply says that the revision is outdated', async () => {
  // The store still asks with revision 7 and gets "stale_revision". Z no longer exists, so the new
  // list opens at its first letter: 1 friend in B and 299 in M make 300.
  revision = 8
  friends = { B: [5], M: range(1002, 1301) }
  await directory.selectLetter({ letter: 'Z' })
  await settle()
  expect([directory.revision, directory.total, directory.activeLetter, uids()[0]]).toEqual(['8', 300, 'B', 5])
  await vi.waitFor(() => expect(storage.keys().filter(key => key.includes('page:12%3A7'))).toEqual([]))
})

it('is hidden only by the page that shows it, and sends no requests while hidden', async () => {
  // The list was entered by "page-2", so another page can't hide it.
  expect(directory.hide({ lifecycleOwner: 'page-1' })).toBe(false)
  expect([directory.hide({ lifecycleOwner: 'page-2' }), directory.visible, directory.total]).toEqual([true, false, 1303])
  requests = []
  expect([await directory.invalidate(), await directory.prefetchAdjacent(), directory.stale]).toEqual([true, false, true])
  expect(requests).toEqual([])
})

it('removes all data when another member signs in', async () => {
  // The request is still open when the member changes, and it may be rejected then.
  directory.loadAfter().catch(() => {})
  accountChanged(9)
  await settle()
  expect([directory.uid, directory.revision, directory.renderRows, directory.runtimeMetrics().cachePages]).toEqual([9, '', [], 0])
  await vi.waitFor(() => expect(storage.keys().filter(key => key.includes(':12') || key.includes('12%3A'))).toEqual([]))
})

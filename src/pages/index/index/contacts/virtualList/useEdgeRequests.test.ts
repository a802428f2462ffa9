/*
 * Runs the edge requests against the real directory store and a simulated server, to check that
 * missing rows arrive and that the requests then stop. A jump changes the visible part, the
 * display reports what is missing, and a request goes to the store. A synchronous subscription
 * copies the store back into the props, which triggers the next request if rows are still missing.
 * The server counts its requests and can be told to fail. Timers are real here, so the tests wait
 * by polling or for fixed periods.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope, reactive, ref } from 'vue'
import { createContactsModule } from '@/store/contactsDirectory'
import { ContactsRequestError } from '@/store/contactsDirectory/requests'
import type { VirtualListProps } from './types'
import { useDisplayRows } from './useDisplayRows'
import { useEdgeRequests } from './useEdgeRequests'
import type { ListMetrics } from './useListMetrics'

const letters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'
/** Most letters have a few friends, some very many. */
const buckets = [...letters].map((l, place) => ({ l, c: place % 4 === 3 ? 1300 : 5 }))
/**
 * Six letters with 1300 friends and twenty with 5 make 7900.
 */
const total = buckets.reduce((sum, { c }) => sum + c, 0)

let requests: number
/** Requests for pages fail. */
let isBroken: boolean

beforeEach(() => {
  requests = 0
  isBroken = false
})

interface Query { known_revision?: string, letter?: string, limit?: number, after_fuid?: number, before_fuid?: number }

async function apiGet(route: string, { known_revision, letter = 'A', limit = 200, after_fuid = 0, before_fuid = Infinity }: Query = {}) {
  requests++
  // A check for changes is answered before the failure below, so it succeeds even while pages
  // fail.
  if (known_revision)
    return { ok: true, stale: false, unchanged: true, revision: 1 }
  if (isBroken)
    throw new ContactsRequestError()
  // Each letter has its own range of ids, for example 30001 to 31300 for D. The ranges stay apart
  // as long as a letter has at most 10,000 friends.
  const first = letters.indexOf(letter) * 10_000 + 1
  const all = Array.from({ length: buckets[letters.indexOf(letter)]!.c }, (_, at) => first + at)
  const fitting = all.filter(uid => uid > after_fuid && uid < before_fuid)
  // Going backwards, the page must adjoin the known rows, so it takes the last ones: before 30701
  // these are 30501 to 30700.
  const uids = before_fuid < Infinity ? fitting.slice(-limit) : fitting.slice(0, limit)
  // The name is the place within the letter, so a test can tell from it whether the right row is
  // displayed.
  const rows = uids.map(u => ({ u, l: letter, r: String(u - first), a: '' }))
  const window = { ok: true, stale: false, revision: 1, l: letter, rows, first_fuid: uids[0], last_fuid: uids.at(-1), has_before: uids[0] !== first, has_after: uids.at(-1) !== all.at(-1), checksum: '0'.repeat(64) }
  return route === 'friend/contacts_window' ? window : { ok: true, stale: false, unchanged: false, revision: 1, total, buckets, page_size: 200, max_page_size: 500, first_window: window }
}

async function openList() {
  // A new Pinia must be active before the store is created, so that no pages are left over from
  // another test.
  setActivePinia(createPinia())
  const directory = createContactsModule({ apiGet })()
  const props = reactive({ active: true, rows: [], revision: '', buckets: [], generation: 0, pendingLetter: '' }) as unknown as VirtualListProps
  const scroller = ref({ inSight: { from: 0, to: 640 }, measure() {}, scrollToY: () => true, show: () => true })
  const motion = { motionId: ref(1), timeUntilIdle: () => 0 } as never as Parameters<typeof useEdgeRequests>[1]['motion']
  const metrics = { recordRows() {}, recordReplacement() {}, count() {}, update() {} } as unknown as ListMetrics
  const display = effectScope().run(() => {
    const display = useDisplayRows(props, { scroller, motion, metrics, onOverflow() {} })
    const { completeEdgeRequest } = useEdgeRequests(props, {
      display,
      motion,
      metrics,
      // The request is completed only after an await. By then completeEdgeRequest is assigned,
      // even if the watcher calls load immediately during setup.
      load: async (edge, token) => {
        await (edge === 'before' ? directory.loadBefore() : directory.loadAfter())
        completeEdgeRequest(edge, token)
      },
      selectLetter: letter => void directory.selectLetter({ letter }),
    })
    // Must be in place before the directory is entered, or the first rows wouldn't reach the
    // props. With synchronous flushing, the props are current before a completed request makes
    // room for the next one.
    directory.$subscribe(() => Object.assign(props, {
      rows: directory.renderRows,
      generation: directory.quillPagerGeneration,
      revision: directory.revision,
      buckets: directory.buckets,
      pendingLetter: directory.pendingLetter,
      loading: directory.loadingManifest || directory.loadingWindow,
      error: directory.error,
      canLoadBefore: directory.canLoadBefore,
      canLoadAfter: directory.canLoadAfter,
    }), { flush: 'sync' })
    return display
  })!
  await directory.enter({ uid: 12 })

  /** Scrolls to a friend. Returns a function that reads the name in that row. */
  function scrollTo(letter: string, place: number) {
    const at = buckets.findIndex(({ l }) => l === letter)
    // Each letter takes one row for its header besides its friends, and the initial 1 is the
    // header of the letter itself. For place 700 of D this is 1 + 3 * 6 + 700 = 719.
    const top = buckets.slice(0, at).reduce((cells, { c }) => cells + c + 1, 1) + place
    // A new movement forgets the requests already sent, so rows can be requested again after a
    // jump back.
    motion.motionId.value++
    scroller.value.inSight = { from: top * 64, to: top * 64 + 640 }
    // Reads the row when called, since it is usually still missing right after the jump.
    return () => display.groups.value[at]?.list.at(place)?.remark
  }

  return { directory, scrollTo }
}

async function expectNoMoreRequests() {
  // Lets running requests and their follow-ups finish. Only what is sent during the second wait
  // counts as a failure.
  await new Promise(resolve => setTimeout(resolve, 200))
  const before = requests
  await new Promise(resolve => setTimeout(resolve, 200))
  expect(requests).toBe(before)
}

it('loads the visible rows after every jump, and then sends no more requests', async () => {
  const { scrollTo } = await openList()
  // A page has 200 rows, so places such as 700 and 900 take several requests within one movement.
  // The other jumps cover short letters, the ends of long ones and going back up.
  for (const [letter, place] of [['A', 0], ['D', 700], ['D', 1250], ['L', 1290], ['M', 0], ['K', 2], ['Z', 3], ['H', 900], ['B', 0]] as const) {
    const name = scrollTo(letter, place)
    await vi.waitFor(() => expect(name()).toBe(String(place)))
  }
  await expectNoMoreRequests()
})

it('repeats the failed request for a letter once a check for changes has succeeded, and not before', async () => {
  const { directory, scrollTo } = await openList()
  // Opening the list has to be finished, so that the failure below belongs to the request for T.
  await expectNoMoreRequests()
  isBroken = true
  const name = scrollTo('T', 0)
  await vi.waitFor(() => expect(directory.error).not.toBeNull())
  await directory.refresh()
  // The successful check clears the error while pages still fail. A repeated request may fail once
  // more, but this must not start an endless series.
  await expectNoMoreRequests()
  isBroken = false
  await directory.refresh()
  // The row arrives without another jump, because the cleared error alone permits the request
  // again.
  await vi.waitFor(() => expect(name()).toBe('0'))
})

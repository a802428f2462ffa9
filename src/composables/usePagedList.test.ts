/*
 * Plays the server by hand: a call such as `loadMore` puts a request into `requests`, the test
 * answers or fails it, waits with `settled` and then checks rows and flags. Calls that send a
 * request are started with `void`, because awaiting them before the reply is given would never
 * end. This way a test can also answer a request that a newer one has replaced.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { ListPage } from './usePagedList'
import { usePagedList } from './usePagedList'

interface Row { id: number, name?: string }

/** The requests in order; the test answers them. */
let requests: { page: number, answer: (reply?: ListPage<Row>) => void, fail: (error: Error) => void }[]

/**
 * A promise runs its executor at once, so the request is in `requests` as soon as `fetch` is
 * called. An id of 0 is falsy, so the list then uses the row's position as its key.
 */
function createList() {
  return usePagedList<Row>({
    fetch: page => new Promise((answer, fail) => requests.push({ page, answer, fail })),
    key: row => row.id,
  })
}

/**
 * A timer runs after the pending promise callbacks, so the list has handled the reply by then.
 */
const settled = () => new Promise(resolve => setTimeout(resolve))

beforeEach(() => {
  requests = []
})

it('requests one page at a time and merges rows by their key', async () => {
  const list = createList()
  void list.refresh()
  void list.loadMore()
  expect(requests).toHaveLength(1)
  requests[0]?.answer({ rows: [{ id: 1 }, { id: 2, name: 'old' }], more: true })
  await settled()

  void list.loadMore()
  expect(requests[1]?.page).toBe(2)
  requests[1]?.answer({ rows: [{ id: 2, name: 'new' }, { id: 3 }], more: false })
  await settled()
  expect(list.rows.value).toEqual([{ id: 1 }, { id: 2, name: 'new' }, { id: 3 }])

  await list.loadMore()
  expect(requests).toHaveLength(2)
})

it('never merges rows without an id of their own, but replaces them when their page is loaded again', async () => {
  const list = createList()
  const nameless = (name: string) => ({ id: 0, name })
  // The keys become "1.0", "1.1" and 5. Page 2 adds "2.0", while its row 5 replaces the known one
  // in place, because a `Map` keeps the position of a key that is set again.
  list.start({ rows: [nameless('a'), nameless('a'), { id: 5 }] })
  void list.loadMore()
  requests[0]?.answer({ rows: [nameless('a'), { id: 5, name: 'new' }] })
  await settled()
  expect(list.rows.value).toEqual([nameless('a'), nameless('a'), { id: 5, name: 'new' }, nameless('a')])
  expect(new Set(list.rows.value.map(list.key)).size).toBe(4)

  void list.refresh()
  requests[1]?.answer({ rows: [nameless('b')] })
  await settled()
  expect(list.rows.value).toEqual([nameless('b')])
})

// `ends` holds the expected `finished` after each repetition. Without ids, the first repetition
// ends the list. With ids, one is tolerated, since new rows may have pushed the same ones down;
// the second ends the list despite `more: true`.
it.each([
  ['without ids', [0, 0], undefined, [true]],
  ['that promises another one', [1, 2], true, [false, true]],
])('ends when a page %s is only repeated', async (_, [first = 0, second = 0], more, ends) => {
  const list = createList()
  const page = () => ({ rows: [{ id: first, name: 'a' }, { id: second, name: 'b' }], more })
  list.start(page())
  for (const [index, isEnd] of ends.entries()) {
    void list.loadMore()
    requests[index]?.answer(page())
    await settled()
    expect([list.rows.value.length, list.finished.value]).toEqual([2, isEnd])
  }
})

it('has failed when a page can’t be shown', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const list = createList()
  void list.refresh()
  // Reading the id of null throws within `show`; `load` catches that and sets `failed`, after
  // `loading` was already cleared.
  requests[0]?.answer({ rows: [null as never] })
  await settled()
  expect([list.failed.value, list.loading.value]).toEqual([true, false])
})

it('repeats a failed page and is empty only after an empty reply', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const list = createList()
  void list.refresh()
  requests[0]?.fail(new Error('down'))
  await settled()
  expect([list.failed.value, list.loading.value, list.empty.value]).toEqual([true, false, false])

  void list.loadMore()
  expect(requests[1]?.page).toBe(1)
  requests[1]?.answer({ rows: [], more: false })
  await settled()
  expect([list.failed.value, list.empty.value]).toEqual([false, true])
})

it('keeps the member’s place when all shown pages are loaded again, also if one of them fails', async () => {
  const list = createList()
  const answerNext = async (reply?: ListPage<Row>) => {
    requests.at(-1)!.answer(reply)
    await settled()
  }
  void list.refresh()
  await answerNext({ rows: [{ id: 1 }, { id: 2 }], more: true })
  void list.loadMore()
  await answerNext({ rows: [{ id: 3 }, { id: 4 }], more: true })

  void list.reload()
  await answerNext({ rows: [{ id: 1 }, { id: 3 }], more: true })
  // No reply counts as a failure. The new page 1 has arrived, but `reload` shows nothing unless it
  // gets all pages, so row 2 stays.
  await answerNext()
  expect(list.rows.value.map(({ id }) => id)).toEqual([1, 2, 3, 4])

  void list.reload()
  await answerNext({ rows: [{ id: 1 }, { id: 3 }], more: true })
  await answerNext({ rows: [{ id: 4 }], more: true })
  expect(list.rows.value.map(({ id }) => id)).toEqual([1, 3, 4])
  expect([list.failed.value, list.loading.value, requests.map(({ page }) => page)]).toEqual([false, false, [1, 2, 1, 2, 1, 2]])
})

it('ignores the reply for an earlier filter', async () => {
  const list = createList()
  void list.refresh()
  // `reset` starts a newer request, so the first reply is dropped before it can touch the rows or
  // `loading`.
  void list.reset()
  requests[0]?.answer({ rows: [{ id: 1 }], more: true })
  await settled()
  expect(list.rows.value).toEqual([])
  expect(list.loading.value).toBe(true)
  requests[1]?.answer({ rows: [{ id: 9 }], more: false })
  await settled()
  expect(list.rows.value).toEqual([{ id: 9 }])
})

it('requests a page again after rows were removed, since later rows have moved up, and ends with an empty page', async () => {
  const list = createList()
  void list.refresh()
  requests[0]?.answer({ rows: [{ id: 1 }, { id: 2 }], more: true })
  await settled()
  // With two rows to a page, the next page is 1 + 1 - ceil(1 / 2) = 1, which now also contains row
  // 3.
  list.remove(1)
  void list.loadMore()
  expect(requests[1]?.page).toBe(1)
  requests[1]?.answer({ rows: [{ id: 2 }, { id: 3 }], more: true })
  await settled()
  void list.loadMore()
  expect(requests[2]?.page).toBe(2)
  requests[2]?.answer({ rows: [], more: true })
  await settled()
  expect([list.rows.value, list.finished.value]).toEqual([[{ id: 2 }, { id: 3 }], true])
})

// The last column is the page requested last. First, 3 + 2 rows reach the total of 5; second, no
// key is new, so page 3 isn't requested. In the third case, one new row is enough to go on.
it.each([
  ['a total that is reached', 5, [{ id: 4 }, { id: 5 }], 2],
  ['a page without anything new', undefined, [{ id: 2 }, { id: 3 }], 2],
  ['nothing else, however short the pages are', undefined, [{ id: 4 }], 3],
])('ends with %s', async (_, total, second, requestedPage) => {
  const list = createList()
  list.start({ rows: [{ id: 1 }, { id: 2 }, { id: 3 }], total })
  void list.loadMore()
  requests[0]?.answer({ rows: second, total })
  await settled()
  void list.loadMore()
  expect(requests.at(-1)?.page).toBe(requestedPage)
})

// In the first case, 2 + 1 - ceil(3 / 2) = 1 is the next page. In the second, page 3 is already
// loading, so `remove` itself requests page 3 - ceil(1 / 2) = 2.
it.each([
  ['more than a page', [1, 2, 3], [], 1],
  ['a row while the next page is loading', [], [1], 2],
])('skips no row after the removal of %s', async (_, before, meanwhile, page) => {
  const list = createList()
  list.start({ rows: [{ id: 1 }, { id: 2 }], more: true })
  void list.loadMore()
  requests[0]?.answer({ rows: [{ id: 3 }, { id: 4 }], more: true })
  await settled()
  before.forEach(list.remove)
  void list.loadMore()
  meanwhile.forEach(list.remove)
  expect(requests.at(-1)?.page).toBe(page)
  // In the second case this answers the replaced request for page 3, so the list is still loading
  // page 2.
  requests[1]?.answer({ rows: [{ id: 6 }], more: false })
  await settled()
  expect(list.loading.value).toBe(meanwhile.length > 0)
})

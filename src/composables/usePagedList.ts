import { computed, ref, shallowRef } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { useLatestRequest } from './useLatestRequest'

export interface ListPage<Row> {
  rows: Row[]
  /** whether there is a next page, where the server says so */
  more?: boolean
  /** how many rows there are in all, where the server says that */
  total?: number
}

interface PagedListOptions<Row> {
  /** Reads the filter when it is called. Nothing returned counts as a failure that the member has been told. */
  fetch: (page: number) => Promise<ListPage<Row> | undefined>
  key: (row: Row) => string | number
}

/**
 * A list that the server gives page by page, the first being 1. How many rows a page has is the server's affair, so a
 * short one is not the last: without a word on it, the list ends with a page that brings nothing new.
 */
export function usePagedList<Row>({ fetch, key }: PagedListOptions<Row>) {
  const rows = shallowRef<Row[]>([])
  const loading = ref(false)
  const failed = ref(false)
  const finished = ref(false)

  /** the last page that arrived */
  let current = 0
  /** the page that was asked for last */
  let asked = 1
  /** rows on a page */
  let size = 1
  /** rows that were removed since a page last arrived, by which the server's pages have moved up */
  let removed = 0
  const requests = useLatestRequest()

  async function load(page: number) {
    const isLatest = requests.begin()
    asked = page
    loading.value = true
    failed.value = false
    const reply = await fetch(page).catch(logged)
    if (!isLatest())
      return
    loading.value = false
    if (!reply) {
      failed.value = true
      return
    }
    show(page, reply)
  }

  function show(page: number, reply: ListPage<Row>) {
    const { rows: shown } = reply
    const known = page === 1 ? [] : rows.value
    rows.value = merged(known, shown)
    finished.value = isLast(reply, rows.value.length - known.length)
    current = page
    if (page === 1)
      size = shown.length || 1
    removed = 0
  }

  function isLast({ rows: shown, more, total = Infinity }: ListPage<Row>, added: number): boolean {
    // A page without rows is the last one, whatever the server says.
    if (!shown.length || more !== undefined)
      return !shown.length || !more
    return !added || rows.value.length >= total
  }

  const nextPage = () => Math.max(1, current + 1 - Math.ceil(removed / size))
  /** Once more the page that was asked for last, wherever its rows are by now. */
  const repeat = () => load(asked === 1 ? 1 : nextPage())

  /** With a first page that came along with something else. */
  function start(first: ListPage<Row>) {
    requests.cancel()
    loading.value = false
    failed.value = false
    show(1, first)
  }

  function merged(known: Row[], added: Row[]) {
    const byKey = new Map(known.map(row => [key(row), row]))
    added.forEach(row => byKey.set(key(row), row))
    return [...byKey.values()]
  }

  /** From the first page; the rows stay until it has arrived. */
  const refresh = () => load(1)

  /** The next page, or the one that failed. */
  async function loadMore() {
    if (loading.value)
      return
    if (failed.value)
      await repeat()
    else if (!finished.value)
      await load(nextPage())
  }

  /** Shows a changed row in its place. */
  function update(row: Row) {
    rows.value = rows.value.map(known => key(known) === key(row) ? row : known)
  }

  /** For a row that the server has removed. */
  function remove(id: string | number) {
    const left = rows.value.filter(row => key(row) !== id)
    removed += rows.value.length - left.length
    rows.value = left
    // Nobody knows whether a page on its way was read before or after.
    if (loading.value)
      void repeat()
  }

  /** For a new filter: empties the list and starts again. */
  function reset() {
    rows.value = []
    finished.value = false
    current = 0
    removed = 0
    return load(1)
  }

  const empty = computed(() => finished.value && !rows.value.length)
  return { key, rows, loading, failed, finished, empty, start, refresh, loadMore, reset, update, remove }
}

export type PagedRows<Row> = ReturnType<typeof usePagedList<Row>>

/** Failed calls have been shown by the core; anything else is a fault of ours. */
function logged(error: unknown) {
  if (!(error instanceof CallFailed))
    console.error('A list page could not be read:', error)
  return undefined
}

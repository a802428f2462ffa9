import { computed, ref, shallowRef } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { useLatestRequest } from './useLatestRequest'

export interface ListPage<Row> {
  rows: Row[]
  /** whether there is another page, if the server reports it */
  more?: boolean
  /** the number of all rows, if the server reports it */
  total?: number
}

interface PagedListOptions<Row> {
  /** Loads a page with the current filter. Undefined counts as a failure that the member has seen. */
  fetch: (page: number) => Promise<ListPage<Row> | undefined>
  /** The row's own id, by which a row that is sent again replaces the first. Rows without one are told apart by their position. */
  key: (row: Row) => string | number | null | undefined
}

/**
 * A list that is loaded page by page, starting with page 1. The server decides on the size of a page, so a short page
 * need not be the last one. Without `more` and `total`, the list ends with a page that has no new rows.
 */
export function usePagedList<Row>({ fetch, key: idOf }: PagedListOptions<Row>) {
  const rows = shallowRef<Row[]>([])
  const loading = ref(false)
  const failed = ref(false)
  const finished = ref(false)

  /** the last page that was loaded */
  let current = 0
  /** the page that was requested last */
  let requestedPage = 1
  /** rows on a page */
  let size = 1
  /** the rows of the last page */
  let last: Row[] = []
  /** how many pages since then have brought the same rows */
  let repetitions = 0
  /** number of rows removed since the last page was loaded; the server's later rows have moved up by as many */
  let removed = 0
  const requests = useLatestRequest()
  /** of the rows without an id */
  const positions = new WeakMap<object, string>()
  const key = (row: Row) => idOf(row) || positions.get(row as object) || ''

  async function load(page: number) {
    const isLatest = requests.begin()
    requestedPage = page
    loading.value = true
    failed.value = false
    const reply = await fetch(page).catch(logged)
    if (!isLatest())
      return
    loading.value = false
    try {
      failed.value = !reply
      if (reply)
        show(page, reply)
    }
    catch (error) {
      failed.value = true
      logged(error)
    }
  }

  function show(page: number, reply: ListPage<Row>) {
    // Some servers repeat their last page when there are no more, and may still report another one. Rows with an id may
    // also come once more because as many new ones stand before them.
    repetitions = page > Math.max(1, current) && JSON.stringify(reply.rows) === JSON.stringify(last) ? repetitions + 1 : 0
    const isRepeated = repetitions > Number(reply.rows.some(idOf))
    const shown = isRepeated ? [] : reply.rows
    shown.forEach((row, index) => positions.set(row as object, `${page}.${index}`))
    const known = page === 1 ? [] : rows.value
    rows.value = merged(known, shown)
    finished.value = isLast({ ...reply, rows: shown }, rows.value.length - known.length)
    current = page
    last = shown
    if (page === 1)
      size = shown.length || 1
    removed = 0
  }

  function isLast({ rows: shown, more, total = Infinity }: ListPage<Row>, added: number): boolean {
    // An empty page is always the last one, whatever the server reports.
    if (!shown.length || more !== undefined)
      return !shown.length || !more
    return !added || rows.value.length >= total
  }

  const nextPage = () => Math.max(1, current + 1 - Math.ceil(removed / size))
  /** Repeats the last request. After removals its rows may now be on an earlier page. */
  const repeat = () => load(requestedPage === 1 ? 1 : nextPage())

  /** Starts with a first page that was loaded together with other data. */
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

  /** Reloads from the first page; the current rows stay until it is loaded. */
  const refresh = () => load(1)

  /** Loads all pages again that are shown, so that the member keeps their place. The rows stay as they are if that fails. */
  async function reload() {
    const isLatest = requests.begin()
    loading.value = true
    const pages: ListPage<Row>[] = []
    while (pages.length < current) {
      const reply = await fetch(pages.length + 1).catch(logged)
      if (!isLatest())
        return
      if (!reply)
        break
      pages.push(reply)
    }
    loading.value = false
    if (pages.length === current)
      pages.forEach((page, index) => show(index + 1, page))
  }

  /** Loads the next page, or repeats the failed one. */
  async function loadMore() {
    if (loading.value)
      return
    if (failed.value)
      await repeat()
    else if (!finished.value)
      await load(nextPage())
  }

  /** Replaces a row that has changed. */
  function update(row: Row) {
    rows.value = rows.value.map(known => key(known) === key(row) ? row : known)
  }

  /** Removes a row that was deleted on the server. */
  function remove(id: string | number) {
    const left = rows.value.filter(row => key(row) !== id)
    removed += rows.value.length - left.length
    rows.value = left
    // It is unknown whether the server has read the loading page before or after the removal.
    if (loading.value)
      void repeat()
  }

  /** Clears the list and loads it again, for a new filter. */
  function reset() {
    rows.value = []
    finished.value = false
    current = 0
    removed = 0
    return load(1)
  }

  const empty = computed(() => finished.value && !rows.value.length)
  return { key, rows, loading, failed, finished, empty, start, refresh, reload, loadMore, reset, update, remove }
}

export type PagedRows<Row> = ReturnType<typeof usePagedList<Row>>

/** Logs unexpected errors; the core has shown a message for a `CallFailed`. */
function logged(error: unknown) {
  if (!(error instanceof CallFailed))
    console.error('A page of a list could not be loaded:', error)
  return undefined
}

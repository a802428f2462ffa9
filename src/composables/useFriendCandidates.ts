import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { onHide, onShow } from '@/platform/pages'
import { useLoadAllPages } from './useLoadAllPages'
import { usePagedList } from './usePagedList'

/** One page of all friends. */
export interface CandidatesPage<Row> {
  total: number
  /** a signature of the current whole list */
  sig: string
  /** the cached list is still current */
  sig_match?: boolean
  list: Row[]
}

interface CandidateCache<Row> {
  sig: string
  total: number
  /** milliseconds */
  ts: number
  list: Row[]
}

interface CandidatesOptions<Row, Reply> {
  /** cache key of the list; the uid is added */
  name: string
  ask: (params: { page: number, pagesize: number, sig?: string }) => Promise<Reply | ServerReply>
  /** Handles data that only the first page has. */
  onFirst: (reply: Reply) => void
  /** rows that must be included whatever page they are on */
  others?: (reply: Reply) => Row[]
}

const PAGE_SIZE = 50
const PAGE_PAUSE = 300
const CACHE_LIFETIME = 600_000

/** Loads all friends to choose from. The cached list is shown at once; the server confirms it or replaces it page by page. */
export function useFriendCandidates<Row extends { fuid: number }, Reply extends CandidatesPage<Row>>({ name, ask, onFirst, others = () => [] }: CandidatesOptions<Row, Reply>) {
  const kept = shallowRef<Row[]>([])
  const total = ref(0)
  const isShown = ref(true)
  let received = 0
  /** signature of the first page: the list is only cached if all pages have the same one */
  let firstSig = ''

  const cacheName = () => `${name}${core.userinfo.uid}`

  function readCache(): CandidateCache<Row> | undefined {
    const cache = core.cachereadsync<CandidateCache<Row>>(cacheName())
    return cache?.sig && Date.now() - cache.ts <= CACHE_LIFETIME && cache.list?.length >= cache.total ? cache : undefined
  }

  const pages = usePagedList<Row>({
    async fetch(page) {
      const cache = page === 1 ? readCache() : undefined
      const reply = await ask({ page, pagesize: PAGE_SIZE, ...cache && { sig: cache.sig } })
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      return take(page, reply as Reply, cache)
    },
    key: row => row.fuid,
  })
  useLoadAllPages(pages, { pause: PAGE_PAUSE, wanted: () => isShown.value })

  function take(page: number, reply: Reply, cache?: CandidateCache<Row>) {
    total.value = reply.total
    if (page === 1) {
      firstSig = reply.sig
      onFirst(reply)
    }
    const isConfirmed = cache && reply.sig_match === true
    received = isConfirmed ? cache.list.length : (page === 1 ? 0 : received) + reply.list.length
    const more = received < reply.total && (isConfirmed || reply.list.length > 0)
    const rows = isConfirmed ? cache.list : reply.list
    if (received >= reply.total && reply.sig === firstSig)
      writeCache(reply, isConfirmed || page === 1 ? rows : [...pages.rows.value, ...rows])
    return { rows: [...rows, ...others(reply)], more }
  }

  function writeCache({ sig, total }: Reply, rows: Row[]) {
    const list = [...new Map(rows.map(row => [row.fuid, row])).values()]
    if (sig && core.userinfo.uid)
      void core.cacheset(cacheName(), { sig, total, ts: Date.now(), list } satisfies CandidateCache<Row>)
  }

  onShow(() => {
    isShown.value = true
    if (pages.failed.value)
      void pages.loadMore()
  })
  onHide(() => isShown.value = false)

  function load() {
    kept.value = readCache()?.list ?? []
    return pages.loadMore()
  }

  const rows = computed(() => pages.rows.value.length ? pages.rows.value : kept.value)

  return { rows, total, pages, load }
}

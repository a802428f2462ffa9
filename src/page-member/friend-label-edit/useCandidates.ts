import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { positiveInteger } from '@/core/positiveInteger'
import { onHide, onShow } from '@/platform/pages'
import { useAllPages } from '@/utils/useAllPages'
import { usePagedList } from '@/utils/usePagedList'

/** A friend who can be put into a label. */
export interface CandidateRow {
  fuid: number
  letter: string
  remark: string
  nickname: string
}

/** A page of "friendlabel/candidates"; what concerns the label comes with the first one. */
export interface LabelCandidatesReply {
  total: number
  /** stands for the whole list as it is now */
  sig: string
  /** the phone's copy is still right */
  sig_match?: boolean
  list: CandidateRow[]
  label?: { name: string, system_key?: string }
  selected_fuids?: number[]
  /** friends who have a label already */
  labelled_fuids?: number[]
  selected_rows?: CandidateRow[]
}

interface CandidateCache {
  sig: string
  total: number
  /** milliseconds */
  ts: number
  list: CandidateRow[]
}

const pagesize = 50
const pause = 300
const lifetime = 600_000

const cacheName = () => `FLEditCandidates${core.userinfo.uid}`

function readCache(): CandidateCache | undefined {
  const cache = core.cachereadsync<CandidateCache>(cacheName())
  return cache?.sig && Date.now() - cache.ts <= lifetime && cache.list?.length >= cache.total ? cache : undefined
}

/** All friends of the member, and who of them belongs to the label. */
export function useCandidates(labelId: () => number, onLabel: (label: { name: string, system_key?: string }) => void) {
  const kept = shallowRef<CandidateRow[]>([])
  const total = ref(0)
  /** what the server knows of the label; nothing may be saved before */
  const known = shallowRef<{ selected: number[], labelled: Set<number> }>()
  /** what the member has ticked and unticked here, also before the server answered */
  const choices = shallowRef(new Map<number, boolean>())
  const isShown = ref(true)
  let received = 0

  const pages = usePagedList<CandidateRow>({
    async fetch(page) {
      const cache = page === 1 ? readCache() : undefined
      const reply = await core.get<LabelCandidatesReply>('friendlabel/candidates', { label_id: labelId(), page, pagesize, ...cache && { sig: cache.sig } })
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      total.value = reply.total
      if (page === 1)
        takeLabel(reply)
      const isConfirmed = cache && reply.sig_match === true
      received = isConfirmed ? cache.list.length : (page === 1 ? 0 : received) + reply.list.length
      const more = received < reply.total
      const rows = isConfirmed ? cache.list : reply.list
      if (!more)
        writeCache(reply, isConfirmed ? rows : [...pages.rows.value, ...rows])
      return { rows: [...rows, ...reply.selected_rows ?? []], more }
    },
    key: row => row.fuid,
  })
  useAllPages(pages, { pause, wanted: () => isShown.value })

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

  function takeLabel({ label, selected_fuids = [], labelled_fuids = [] }: LabelCandidatesReply) {
    known.value = { selected: selected_fuids.map(positiveInteger), labelled: new Set(labelled_fuids.map(positiveInteger)) }
    if (label)
      onLabel(label)
  }

  function writeCache({ sig, total }: LabelCandidatesReply, rows: CandidateRow[]) {
    const list = [...new Map(rows.map(row => [row.fuid, row])).values()]
    if (sig && core.userinfo.uid)
      void core.cacheset(cacheName(), { sig, total, ts: Date.now(), list } satisfies CandidateCache)
  }

  const rows = computed(() => pages.rows.value.length ? pages.rows.value : kept.value)

  /** In the order in which they were ticked. */
  const selectedIds = computed(() => {
    const before = known.value?.selected ?? []
    const added = [...choices.value].filter(([fuid, isChosen]) => isChosen && !before.includes(fuid)).map(([fuid]) => fuid)
    return [...before.filter(fuid => choices.value.get(fuid) !== false), ...added]
  })
  const selectedSet = computed(() => new Set(selectedIds.value))

  function toggleFuid(fuid: number) {
    const changed = new Map(choices.value)
    // Once more at the end, if it is ticked again.
    changed.delete(fuid)
    choices.value = changed.set(fuid, !selectedSet.value.has(fuid))
  }

  return { rows, total, known, pages, selectedIds, selectedSet, load, toggleFuid }
}

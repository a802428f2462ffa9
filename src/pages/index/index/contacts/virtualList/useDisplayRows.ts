import { computed, nextTick, onScopeDispose, ref, type Ref, shallowRef, watch } from 'vue'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { gatherRows } from './gatherRows'
import { cellsAbove, fillsView, type PlacedRows, topInVersion, type View } from './places'
import type { Scroller, VirtualListProps } from './types'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, fitContactRowsToPatch, type PatchFit } from './rows'
import type { ListMetrics } from './useListMetrics'
import type { Motion } from './useMotion'

const nothing: PlacedRows = { revision: '', buckets: [], rows: [], spacerHeight: 0 }

interface Surroundings {
  scroller: Readonly<Ref<Scroller | null>>
  motion: Motion
  metrics: ListMetrics
  /** Not all rows could be taken. */
  overflown: (fit: PatchFit) => void
}

/** Whether the list goes on below, and keeps rows above that it is no longer given. */
function isContinued(before: ContactRenderRow[], after: ContactRenderRow[], given: ContactRenderRow[]): boolean {
  const last = before.at(-1)
  const first = before.find(row => row.rowType === 'contact')
  return last !== undefined && last !== after.at(-1) && after.includes(last) && given.every(row => row.qv_stable_key !== first?.qv_stable_key)
}

/** The rows that show. Those of another version take their place only when nothing moves, and then nothing seems to. */
export function useDisplayRows(props: VirtualListProps, { scroller, motion, metrics, overflown }: Surroundings) {
  const shown = shallowRef(nothing)
  /** the version that is to come, as soon as it has what is in sight */
  const coming = shallowRef<PlacedRows>()
  const renderError = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined

  const target = computed(() => coming.value ?? shown.value)
  /** the screen, in the places of `target` */
  const view = computed((): View => {
    const { from, to } = scroller.value?.inSight ?? { from: 0, to: 0 }
    return { top: topInVersion(shown.value, target.value, from), height: to - from }
  })

  function sync() {
    const { revision, buckets } = props
    const known = target.value.revision === revision ? target.value : { ...nothing, revision, buckets }
    const fit = fitContactRowsToPatch(props.rows, captureContactAnchor(known.rows, view.value.top - known.spacerHeight))
    renderError.value = !fit.accepted
    if (fit.trimmedStart || fit.trimmedEnd || fit.overflow)
      overflown(fit)
    if (!fit.accepted)
      return metrics.count('patchRejectedCount')

    const next = gatherRows(known, fit.rows, view.value)
    if (!shown.value.rows.length)
      begin(next)
    else if (shown.value.revision === revision)
      shown.value = next
    else
      coming.value = next
    if (isContinued(known.rows, next.rows, fit.rows))
      metrics.count('continuationCount')
    patched()
    settle()
  }

  function patched() {
    const { rows } = shown.value
    const keys = new Set(rows.map(row => row.qv_stable_key))
    const displayMatchesStore = !coming.value && props.rows.every(row => row.rowType === 'header' || keys.has(row.qv_stable_key))
    metrics.patched(shown.value, { displayMatchesStore, trimPending: coming.value !== undefined })
  }

  /** Where the member was last time, which may be in the middle of the list. */
  async function begin(first: PlacedRows) {
    shown.value = first
    coming.value = undefined
    if (!first.spacerHeight || (scroller.value && scroller.value.inSight.from > 0))
      return
    await nextTick()
    scroller.value?.show(first.rows[0]!.letter)
  }

  async function settle() {
    clearTimeout(timer)
    const next = coming.value
    if (!next || !fillsView(next, view.value))
      return
    const wait = motion.restsIn()
    if (wait) {
      timer = setTimeout(settle, Math.max(16, wait))
      return
    }
    scroller.value?.measure()
    const { top } = view.value
    metrics.moved(shown.value, next, top)
    replace(next)
    await nextTick()
    if (!scroller.value || top === scroller.value.inSight.from)
      return
    metrics.count('scrollPlacementAttemptCount')
    metrics.count(scroller.value.scrollToY(top) ? 'scrollPlacementConfirmedCount' : 'scrollPlacementFailureCount')
  }

  function replace(next: PlacedRows) {
    shown.value = next
    coming.value = undefined
    patched()
  }

  /**
   * Whether the list can go to a letter. Where only the version that is to come has it, that one needn't wait: the member
   * leaves the place that it was to keep.
   */
  function reaches(letter: string): boolean {
    const hasLetter = ({ buckets }: PlacedRows) => buckets.some(({ l }) => l === letter)
    if (coming.value && !hasLetter(shown.value) && hasLetter(coming.value))
      replace(coming.value)
    return hasLetter(shown.value)
  }

  watch(() => [props.rows, props.generation, props.revision], sync, { immediate: true })
  watch(view, settle)
  onScopeDispose(() => clearTimeout(timer))

  const groups = computed(() => {
    const { buckets, rows, spacerHeight } = shown.value
    const above = spacerHeight / CONTACT_VIRTUAL_CELL_HEIGHT
    return buckets.map(({ l: letter, c: length }) => {
      const first = cellsAbove(buckets, letter) + 1 - above
      return {
        letter,
        list: {
          length,
          at(index: number) {
            const row = rows[first + index]
            return row?.rowType === 'contact' && row.letter === letter ? row : undefined
          },
        },
      }
    })
  })

  return { groups, shown, target, view, renderError, reaches }
}

export type DisplayRows = ReturnType<typeof useDisplayRows>

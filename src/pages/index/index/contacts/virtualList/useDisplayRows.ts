import { computed, nextTick, onScopeDispose, ref, type Ref, shallowRef, watch } from 'vue'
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
    metrics.patched(shown.value, fit.bytes)
    settle()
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
    shown.value = next
    coming.value = undefined
    await nextTick()
    if (top !== scroller.value?.inSight.from)
      scroller.value?.scrollToY(top)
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

  return { groups, shown, target, view, renderError }
}

export type DisplayRows = ReturnType<typeof useDisplayRows>

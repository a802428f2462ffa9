import { useTimeoutFn } from '@vueuse/core'
import { computed, nextTick, ref, type Ref, shallowRef, watch } from 'vue'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { gatherRows } from './gatherRows'
import { cellsAbove, fillsView, noRows, type PlacedRows, topInRevision, type View } from './places'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, fitContactRowsToPatch, type PatchFit } from './rows'
import type { Scroller, VirtualListProps } from './types'
import type { ListMetrics } from './useListMetrics'
import type { Motion } from './useMotion'

interface Dependencies {
  scroller: Readonly<Ref<Scroller | null>>
  motion: Motion
  metrics: ListMetrics
  /** The rows exceeded the limits and weren't all displayed. */
  onOverflow: (fit: PatchFit) => void
}

/** Whether rows were added below, while rows stay above that the directory no longer provides. */
function isContinued(before: ContactRenderRow[], after: ContactRenderRow[], provided: ContactRenderRow[]): boolean {
  const last = before.at(-1)
  const first = before.find(row => row.rowType === 'contact')
  return last !== undefined && last !== after.at(-1) && after.includes(last) && provided.every(row => row.qv_stable_key !== first?.qv_stable_key)
}

/**
 * The displayed rows. Rows of a new revision replace them only once the list has stopped scrolling. The visible rows
 * stay in place then.
 */
export function useDisplayRows(props: VirtualListProps, { scroller, motion, metrics, onOverflow }: Dependencies) {
  const shown = shallowRef(noRows)
  /** the rows of a new revision, until they fill the screen and can be displayed */
  const upcoming = shallowRef<PlacedRows>()
  const renderError = ref(false)
  const retry = useTimeoutFn(replaceWhenIdle, () => Math.max(16, motion.timeUntilIdle()), { immediate: false })

  const target = computed(() => upcoming.value ?? shown.value)
  /** the visible part, as positions in `target` */
  const view = computed((): View => {
    const { from, to } = scroller.value?.inSight ?? { from: 0, to: 0 }
    return { top: topInRevision(shown.value, target.value, from), height: to - from }
  })

  function sync() {
    const { revision, buckets } = props
    const known = target.value.revision === revision ? target.value : { ...noRows, revision, buckets }
    const fit = fitContactRowsToPatch(props.rows, captureContactAnchor(known.rows, view.value.top - known.spacerHeight))
    renderError.value = !fit.accepted
    if (fit.trimmedStart || fit.trimmedEnd || fit.overflow)
      onOverflow(fit)
    if (!fit.accepted)
      return metrics.count('patchRejectedCount')

    const next = gatherRows(known, fit.rows, view.value)
    if (!shown.value.rows.length)
      showFirstRows(next)
    else if (shown.value.revision === revision)
      shown.value = next
    else
      upcoming.value = next
    if (isContinued(known.rows, next.rows, fit.rows))
      metrics.count('continuationCount')
    updateMetrics()
    replaceWhenIdle()
  }

  function updateMetrics() {
    const { rows } = shown.value
    const keys = new Set(rows.map(row => row.qv_stable_key))
    const displayMatchesStore = !upcoming.value && props.rows.every(row => row.rowType === 'header' || keys.has(row.qv_stable_key))
    metrics.recordRows(shown.value, { displayMatchesStore, trimPending: upcoming.value !== undefined })
  }

  /** Displays the first rows. They may be in the middle of the list, where the member left it last time. */
  async function showFirstRows(first: PlacedRows) {
    shown.value = first
    upcoming.value = undefined
    if (!first.spacerHeight || (scroller.value && scroller.value.inSight.from > 0))
      return
    await nextTick()
    scroller.value?.show(first.rows[0]!.letter)
  }

  async function replaceWhenIdle(): Promise<void> {
    retry.stop()
    const next = upcoming.value
    if (!next || !fillsView(next, view.value))
      return
    if (motion.timeUntilIdle())
      return retry.start()
    scroller.value?.measure()
    const { top } = view.value
    metrics.recordReplacement(shown.value, next, top)
    replace(next)
    await nextTick()
    if (!scroller.value || top === scroller.value.inSight.from)
      return
    metrics.count('scrollPlacementAttemptCount')
    metrics.count(scroller.value.scrollToY(top) ? 'scrollPlacementConfirmedCount' : 'scrollPlacementFailureCount')
  }

  function replace(next: PlacedRows) {
    shown.value = next
    upcoming.value = undefined
    updateMetrics()
  }

  /**
   * Returns whether the list can scroll to a letter. If only the new revision contains the letter, it is displayed
   * immediately, since the member is leaving the rows that would have to stay in place.
   */
  function prepareLetter(letter: string): boolean {
    const hasLetter = ({ buckets }: PlacedRows) => buckets.some(({ l }) => l === letter)
    if (upcoming.value && !hasLetter(shown.value) && hasLetter(upcoming.value))
      replace(upcoming.value)
    return hasLetter(shown.value)
  }

  watch(() => [props.rows, props.generation, props.revision], sync, { immediate: true })
  watch(view, replaceWhenIdle)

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

  return { groups, shown, target, view, renderError, prepareLetter }
}

export type DisplayRows = ReturnType<typeof useDisplayRows>

import { computed, type Ref, shallowRef, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { emit as announce } from '@/platform/events'
import { type ContactsListMetrics, type Counter, initialMetrics, type Metrics } from './metrics'
import { fillsView, noRows, type PlacedRows } from './places'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, CONTACT_VIRTUAL_MAX_ROWS, CONTACT_VIRTUAL_PATCH_MAX_BYTES, virtualRowsBytes } from './rows'
import type { Scroller, VirtualListProps } from './types'
import type { Motion } from './useMotion'
import { CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE, countContactVisibleNodes, measureContactViewportCoverage } from './viewport'

interface Dependencies {
  scroller: Readonly<Ref<Pick<Scroller, 'inSight'> & { drawn: Scroller['inSight'] } | null>>
  list: Readonly<Ref<HTMLElement | null>>
  motion: Motion
  onChange: (metrics: ContactsListMetrics) => void
}

/** ms without a change before the screen is measured */
const MEASURE_DELAY = 160
/** with more rendered rows, only the height is measured */
const MAX_MEASURED_ROWS = 256

/** Counts what is in the page. This needs no layout, so it can be done while the list scrolls. */
function countRendered(list: HTMLElement | null) {
  const count = (selector: string) => list?.querySelector('.rows')?.querySelectorAll(selector).length ?? 0
  const mountedRows = count('.contact')
  return { mountedRows, estimatedNodeCount: 6 * mountedRows + 2 * count('h2, .waiting') + count('.fan, .blocked') }
}

/** The rendered cells, and the height that the letters take up on the screen, without the content around them. */
function measureCells(list: HTMLElement) {
  const rectangles = (selector: string) => [...list.querySelectorAll(selector)].map(element => element.getBoundingClientRect())
  const [screen, letters = screen] = [list.getBoundingClientRect(), ...rectangles('.rows')]
  const expected = Math.max(0, Math.min(screen.bottom, letters.bottom) - Math.max(screen.top, letters.top))
  // A heading is at the bottom of its cell.
  const headings = rectangles('h2').map(({ bottom }) => ({ top: bottom - CONTACT_VIRTUAL_CELL_HEIGHT, height: CONTACT_VIRTUAL_CELL_HEIGHT }))
  return { screen, expected, headings, friends: rectangles('.contact') }
}

/** Collects the metrics of the list and publishes every change. */
export function useListMetrics(props: VirtualListProps, { scroller, list, motion, onChange }: Dependencies) {
  const metrics: Metrics = initialMetrics()
  const displayed = shallowRef(noRows)
  let viewportHeight = 0
  let underfilledSince = 0

  const isFilled = computed(() => {
    const { from, to } = scroller.value?.inSight ?? { from: 0, to: 0 }
    return fillsView(displayed.value, { top: from, height: to - from })
  })

  function publish() {
    Object.assign(metrics, countRendered(list.value))
    metrics.maxMountedRows = Math.max(metrics.maxMountedRows, metrics.mountedRows)
    metrics.maxEstimatedNodeCount = Math.max(metrics.maxEstimatedNodeCount, metrics.estimatedNodeCount)
    metrics.ok = isFilled.value && metrics.maxRows <= CONTACT_VIRTUAL_MAX_ROWS && metrics.maxPatchBytes <= CONTACT_VIRTUAL_PATCH_MAX_BYTES
      && !metrics.blankFrames && !metrics.underfilledFrames && !metrics.scrollPlacementFailureCount && !metrics.letterResetFailureCount
      && !metrics.viewportProbeBlocked
    const snapshot = {
      ...metrics,
      generation: props.generation,
      activeLetter: props.activeLetter,
      scrollTop: Math.max(0, scroller.value?.inSight.from ?? 0),
      viewportHeight,
      motionActive: !metrics.letterResetting && motion.timeUntilIdle() > 0,
      touching: motion.isTouching(),
      scrollMotionId: motion.motionId.value,
    }
    onChange(snapshot)
    announce('ContactsWebviewMetrics', snapshot)
  }

  function count(name: Counter) {
    metrics[name]++
    publish()
  }

  function update(values: Partial<Metrics>) {
    Object.assign(metrics, values)
    publish()
  }

  /** Call this when other rows are displayed. */
  function recordRows(shown: PlacedRows, state: Pick<Metrics, 'trimPending' | 'displayMatchesStore'>) {
    const { rows, spacerHeight } = shown
    metrics.paddingShiftCount += Number(metrics.rows > 0 && spacerHeight !== metrics.leadingPadding)
    displayed.value = shown
    metrics.rows = rows.length
    metrics.maxRows = Math.max(metrics.maxRows, rows.length)
    metrics.segmentRows = props.rows.length
    metrics.leadingPadding = spacerHeight
    update(state)
    measurement.restart()
  }

  /** Call this when a new revision replaces the displayed rows and the list scrolls to `top`. */
  function recordReplacement(shown: PlacedRows, next: PlacedRows, top: number) {
    const before = Math.max(0, scroller.value?.inSight.from ?? 0)
    const anchor = captureContactAnchor(shown.rows, before - shown.spacerHeight)
    const yOf = ({ rows, spacerHeight }: PlacedRows, top: number) =>
      spacerHeight + rows.findIndex(row => row.qv_stable_key === anchor?.stableKey) * CONTACT_VIRTUAL_CELL_HEIGHT - top
    metrics.deferredTrimCount++
    // The change of the spacer is made up for by scrolling, so `recordRows` must not count it.
    if (top !== before)
      metrics.leadingPadding = next.spacerHeight
    if (!next.rows.some(row => row.qv_stable_key === anchor?.stableKey)) {
      metrics.repairCount++
      return
    }
    metrics.anchorDelta = yOf(next, Math.max(0, top)) - yOf(shown, before)
    metrics.maxAnchorDelta = Math.max(metrics.maxAnchorDelta, Math.abs(metrics.anchorDelta))
    metrics.anchorCorrectionCount += Number(top !== before)
  }

  /** Measures whether rows fill the screen, but only after scrolling, since that takes time. */
  const measurement = useDelay(() => {
    if (!props.active || !list.value)
      return
    if (motion.timeUntilIdle() || props.loading)
      return measurement.restart()
    metrics.patchBytes = virtualRowsBytes(displayed.value.rows)
    metrics.maxPatchBytes = Math.max(metrics.maxPatchBytes, metrics.patchBytes)
    recordHeight(list.value.getBoundingClientRect().height)
    if (!viewportHeight)
      metrics.viewportProbeFailureCount++
    else if (metrics.mountedRows > MAX_MEASURED_ROWS)
      Object.assign(metrics, { viewportProbeSkippedCount: metrics.viewportProbeSkippedCount + 1, visibleNodeCount: -1, viewportCoverageRatio: -1 })
    else
      recordCoverage(list.value)
    publish()
  }, MEASURE_DELAY)

  function recordHeight(height: number) {
    viewportHeight = height
    metrics.viewportProbeBlocked = !height
    metrics.viewportProbeSource = height ? 'parent-selector' : ''
    metrics.viewportProbeFailureReason = height ? '' : 'paging-measurement-invalid'
  }

  function recordCoverage(list: HTMLElement) {
    const { screen, expected, headings, friends } = measureCells(list)
    const cells = [...headings, ...friends]
    const { ratio, expectedHeight } = measureContactViewportCoverage(cells, screen, expected)
    metrics.viewportProbeCount++
    metrics.visibleNodeCount = countContactVisibleNodes(cells, screen)
    metrics.viewportCoverageRatio = Math.round(ratio * 1000) / 1000
    metrics.minViewportCoverageRatio = Math.min(metrics.minViewportCoverageRatio, metrics.viewportCoverageRatio)
    const isUnderfilled = metrics.rows > 0 && expectedHeight > 0 && ratio < CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE
    underfilledSince = isUnderfilled ? underfilledSince || Date.now() : 0
    metrics.underfilledFrames += Number(isUnderfilled)
    // A heading sticks to the top of the screen even if all rows are missing.
    metrics.blankFrames += Number(isUnderfilled && !countContactVisibleNodes(friends, screen))
    if (isUnderfilled)
      metrics.maxUnderfilledDurationMs = Math.max(metrics.maxUnderfilledDurationMs, Date.now() - underfilledSince)
  }

  watch(() => scroller.value?.inSight, () => {
    metrics.scrollSamples++
    // These were measured at another position.
    metrics.visibleNodeCount = metrics.viewportCoverageRatio = -1
    measurement.restart()
  })
  watch(() => [props.active, scroller.value?.drawn], measurement.restart)
  watch([displayed, isFilled], publish, { flush: 'post' })

  return { count, update, recordRows, recordReplacement }
}

export type ListMetrics = ReturnType<typeof useListMetrics>

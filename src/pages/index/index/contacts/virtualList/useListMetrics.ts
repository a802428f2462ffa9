import { type Ref, watch } from 'vue'
import { emit as announce } from '@/platform/events'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { useDelay } from '@/composables/useDelay'
import { type ContactsListMetrics, type Counter, initialMetrics, type Metrics } from './metrics'
import type { PlacedRows } from './places'
import type { Scroller, VirtualListProps } from './types'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, CONTACT_VIRTUAL_MAX_ROWS, CONTACT_VIRTUAL_PATCH_MAX_BYTES, virtualRowsBytes } from './rows'
import type { Motion } from './useMotion'
import { CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE, countContactVisibleNodes, measureContactViewportCoverage } from './viewport'

interface Surroundings {
  scroller: Readonly<Ref<Scroller | null>>
  list: Readonly<Ref<HTMLElement | null>>
  motion: Motion
  changed: (metrics: ContactsListMetrics) => void
}

/** milliseconds without a change before the screen is looked at */
const rest = 160
/** with more rows only the height is measured */
const mostMeasuredRows = 256

const estimateNodeCount = (rows: ContactRenderRow[]) => rows.reduce((sum, row) =>
  sum + (row.rowType === 'header' ? 2 : 6 + Number(row.is_fans > 0) + Number(row.is_blocked > 0 || row.blocked_me > 0)), 0)

/** What is drawn on the screen, and how much of it the letters take: something else may stand above and below them. */
function measure(list: HTMLElement) {
  const rectangles = (selector: string) => [...list.querySelectorAll(selector)].map(element => element.getBoundingClientRect())
  const [screen, letters = screen] = [list.getBoundingClientRect(), ...rectangles('.rows')]
  const expected = Math.max(0, Math.min(screen.bottom, letters.bottom) - Math.max(screen.top, letters.top))
  // A heading's cell begins above it.
  const headings = rectangles('h2').map(({ bottom }) => ({ top: bottom - CONTACT_VIRTUAL_CELL_HEIGHT, height: CONTACT_VIRTUAL_CELL_HEIGHT }))
  return { screen, expected, cells: [...headings, ...rectangles('.contact')] }
}

export function useListMetrics(props: VirtualListProps, { scroller, list, motion, changed }: Surroundings) {
  const metrics: Metrics = initialMetrics()
  let shownRows: ContactRenderRow[] = []
  let viewportHeight = 0
  let underfilledSince = 0

  function publish() {
    metrics.ok = metrics.maxRows <= CONTACT_VIRTUAL_MAX_ROWS && metrics.maxPatchBytes <= CONTACT_VIRTUAL_PATCH_MAX_BYTES
      && !metrics.blankFrames && !metrics.underfilledFrames && !metrics.scrollPlacementFailureCount && !metrics.letterResetFailureCount
      && !metrics.viewportProbeBlocked
    const snapshot = {
      ...metrics,
      generation: props.generation,
      activeLetter: props.activeLetter,
      scrollTop: Math.max(0, scroller.value?.inSight.from ?? 0),
      viewportHeight,
      motionActive: !metrics.letterResetting && motion.restsIn() > 0,
      touching: motion.isTouching(),
      scrollMotionId: motion.motionId.value,
    }
    changed(snapshot)
    announce('ContactsWebviewMetrics', snapshot)
  }

  function count(name: Counter) {
    metrics[name]++
    publish()
  }

  function note(values: Partial<Metrics>) {
    Object.assign(metrics, values)
    publish()
  }

  /** Other rows show. */
  function patched({ rows, spacerHeight }: PlacedRows, state: Pick<Metrics, 'trimPending' | 'displayMatchesStore'>) {
    metrics.paddingShiftCount += Number(metrics.rows > 0 && spacerHeight !== metrics.leadingPadding)
    shownRows = rows
    metrics.rows = metrics.mountedRows = rows.length
    metrics.maxRows = metrics.maxMountedRows = Math.max(metrics.maxRows, rows.length)
    metrics.segmentRows = props.rows.length
    metrics.estimatedNodeCount = Number(spacerHeight > 0) + estimateNodeCount(rows)
    metrics.maxEstimatedNodeCount = Math.max(metrics.maxEstimatedNodeCount, metrics.estimatedNodeCount)
    metrics.leadingPadding = spacerHeight
    note(state)
    look.restart()
  }

  /** Another version takes the place of what shows, scrolled to `top`. */
  function moved(shown: PlacedRows, next: PlacedRows, top: number) {
    const before = Math.max(0, scroller.value?.inSight.from ?? 0)
    const anchor = captureContactAnchor(shown.rows, before - shown.spacerHeight)
    const yOf = ({ rows, spacerHeight }: PlacedRows, top: number) =>
      spacerHeight + rows.findIndex(row => row.qv_stable_key === anchor?.stableKey) * CONTACT_VIRTUAL_CELL_HEIGHT - top
    metrics.deferredTrimCount++
    // Then the blank doesn't make up for what moves.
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

  /** Whether friends fill the screen; only at rest, since measuring takes time. */
  const look = useDelay(() => {
    if (!props.active || !list.value)
      return
    if (motion.restsIn() || props.loading)
      return look.restart()
    metrics.patchBytes = virtualRowsBytes(shownRows)
    metrics.maxPatchBytes = Math.max(metrics.maxPatchBytes, metrics.patchBytes)
    takeHeight(list.value.getBoundingClientRect().height)
    if (!viewportHeight)
      metrics.viewportProbeFailureCount++
    else if (shownRows.length > mostMeasuredRows)
      Object.assign(metrics, { viewportProbeSkippedCount: metrics.viewportProbeSkippedCount + 1, visibleNodeCount: -1, viewportCoverageRatio: -1 })
    else
      lookAtCells(list.value)
    publish()
  }, rest)

  function takeHeight(height: number) {
    viewportHeight = height
    metrics.viewportProbeBlocked = !height
    metrics.viewportProbeSource = height ? 'parent-selector' : ''
    metrics.viewportProbeFailureReason = height ? '' : 'paging-measurement-invalid'
  }

  function lookAtCells(list: HTMLElement) {
    const { screen, expected, cells } = measure(list)
    const { ratio, expectedHeight } = measureContactViewportCoverage(cells, screen, expected)
    metrics.viewportProbeCount++
    metrics.visibleNodeCount = countContactVisibleNodes(cells, screen)
    metrics.viewportCoverageRatio = Math.round(ratio * 1000) / 1000
    metrics.minViewportCoverageRatio = Math.min(metrics.minViewportCoverageRatio, metrics.viewportCoverageRatio)
    const isUnderfilled = shownRows.length > 0 && expectedHeight > 0 && ratio < CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE
    underfilledSince = isUnderfilled ? underfilledSince || Date.now() : 0
    metrics.underfilledFrames += Number(isUnderfilled)
    metrics.blankFrames += Number(isUnderfilled && !metrics.visibleNodeCount)
    if (isUnderfilled)
      metrics.maxUnderfilledDurationMs = Math.max(metrics.maxUnderfilledDurationMs, Date.now() - underfilledSince)
  }

  watch(() => scroller.value?.inSight, () => {
    metrics.scrollSamples++
    look.restart()
  })
  watch(() => props.active, look.restart)

  return { count, note, patched, moved }
}

export type ListMetrics = ReturnType<typeof useListMetrics>

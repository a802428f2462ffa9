import { type Ref, watch } from 'vue'
import { emit as announce } from '@/platform/events'
import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { useDelay } from '@/composables/useDelay'
import type { PlacedRows } from './places'
import type { Scroller, VirtualListProps } from './types'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, CONTACT_VIRTUAL_MAX_ROWS, CONTACT_VIRTUAL_PATCH_MAX_BYTES } from './rows'
import type { Motion } from './useMotion'
import { CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE, countContactVisibleNodes, measureContactViewportCoverage } from './viewport'

/** How the list does, for those who look after it; px, bytes and milliseconds. -1 stands for what wasn't measured. */
const initialMetrics = () => ({
  renderer: 'webview-quillscroll-direct',
  rows: 0,
  maxRows: 0,
  segmentRows: 0,
  mountedRows: 0,
  maxMountedRows: 0,
  estimatedNodeCount: 0,
  maxEstimatedNodeCount: 0,
  nodeCountSource: 'static-row-estimate',
  visibleNodeCount: -1,
  viewportCoverageRatio: -1,
  minViewportCoverageRatio: 1,
  viewportProbeCount: 0,
  blankFrames: 0,
  underfilledFrames: 0,
  maxUnderfilledDurationMs: 0,
  loadAfterCount: 0,
  loadBeforeCount: 0,
  deferredTrimCount: 0,
  repairCount: 0,
  anchorDelta: 0,
  maxAnchorDelta: 0,
  anchorCorrectionCount: 0,
  patchBytes: 0,
  maxPatchBytes: 0,
  patchRejectedCount: 0,
  edgeCompletionCount: 0,
  edgeTimeoutCount: 0,
  leadingPadding: 0,
  scrollSamples: 0,
  letterDurationMs: 0,
  lastMeasuredLetter: '',
  letterResetCount: 0,
  letterResetFailureCount: 0,
  lastLetterResetFailure: '',
  ok: true,
})

export type ContactsListMetrics = ReturnType<typeof initialMetrics> & { generation: number, activeLetter: string, scrollTop: number, viewportHeight: number }

declare module '@/platform/events' {
  interface AppEvents {
    ContactsWebviewMetrics: ContactsListMetrics
  }
}

type Counter = 'loadAfterCount' | 'loadBeforeCount' | 'patchRejectedCount' | 'edgeCompletionCount' | 'edgeTimeoutCount'

interface Surroundings {
  scroller: Readonly<Ref<Scroller | null>>
  list: Readonly<Ref<HTMLElement | null>>
  motion: Motion
  changed: (metrics: ContactsListMetrics) => void
}

/** milliseconds without a change before the screen is looked at */
const rest = 160

const estimateNodeCount = (rows: ContactRenderRow[]) => rows.reduce((sum, row) =>
  sum + (row.rowType === 'header' ? 2 : 6 + Number(row.is_fans > 0) + Number(row.is_blocked > 0 || row.blocked_me > 0)), 0)

/** The part of the screen that the letters take, and what is drawn in it. */
function measure(list: HTMLElement) {
  const rectangles = (selector: string) => [...list.querySelectorAll(selector)].map(element => element.getBoundingClientRect())
  const [whole, letters = whole] = [list.getBoundingClientRect(), ...rectangles('.rows')]
  const top = Math.max(whole.top, letters.top)
  // A heading's cell begins above it.
  const headings = rectangles('h2').map(({ bottom }) => ({ top: bottom - CONTACT_VIRTUAL_CELL_HEIGHT, height: CONTACT_VIRTUAL_CELL_HEIGHT }))
  return { screen: { top, height: Math.min(whole.bottom, letters.bottom) - top }, cells: [...headings, ...rectangles('.contact')] }
}

export function useListMetrics(props: VirtualListProps, { scroller, list, motion, changed }: Surroundings) {
  const metrics = initialMetrics()
  let underfilledSince = 0

  function publish() {
    metrics.ok = metrics.maxRows <= CONTACT_VIRTUAL_MAX_ROWS && metrics.maxPatchBytes <= CONTACT_VIRTUAL_PATCH_MAX_BYTES
      && !metrics.blankFrames && !metrics.underfilledFrames && !metrics.letterResetFailureCount
    const { from, to } = scroller.value?.inSight ?? { from: 0, to: 0 }
    const snapshot = { ...metrics, generation: props.generation, activeLetter: props.activeLetter, scrollTop: Math.max(0, from), viewportHeight: to - from }
    changed(snapshot)
    announce('ContactsWebviewMetrics', snapshot)
  }

  function count(name: Counter) {
    metrics[name]++
    publish()
  }

  /** Other rows show. */
  function patched({ rows, spacerHeight }: PlacedRows, bytes: number) {
    metrics.rows = metrics.mountedRows = rows.length
    metrics.maxRows = metrics.maxMountedRows = Math.max(metrics.maxRows, rows.length)
    metrics.segmentRows = props.rows.length
    metrics.estimatedNodeCount = Number(spacerHeight > 0) + estimateNodeCount(rows)
    metrics.maxEstimatedNodeCount = Math.max(metrics.maxEstimatedNodeCount, metrics.estimatedNodeCount)
    metrics.patchBytes = bytes
    metrics.maxPatchBytes = Math.max(metrics.maxPatchBytes, bytes)
    metrics.leadingPadding = spacerHeight
    publish()
    look.restart()
  }

  /** Another version takes the place of what shows, scrolled to `top`. */
  function moved(shown: PlacedRows, next: PlacedRows, top: number) {
    const before = Math.max(0, scroller.value?.inSight.from ?? 0)
    const anchor = captureContactAnchor(shown.rows, before - shown.spacerHeight)
    const yOf = ({ rows, spacerHeight }: PlacedRows, top: number) =>
      spacerHeight + rows.findIndex(row => row.qv_stable_key === anchor?.stableKey) * CONTACT_VIRTUAL_CELL_HEIGHT - top
    metrics.deferredTrimCount++
    if (!next.rows.some(row => row.qv_stable_key === anchor?.stableKey)) {
      metrics.repairCount++
      return
    }
    metrics.anchorDelta = yOf(next, Math.max(0, top)) - yOf(shown, before)
    metrics.maxAnchorDelta = Math.max(metrics.maxAnchorDelta, Math.abs(metrics.anchorDelta))
    metrics.anchorCorrectionCount += Number(top !== before)
  }

  function jumped(letter: string, startedAt: number) {
    Object.assign(metrics, { letterDurationMs: Date.now() - startedAt, lastMeasuredLetter: letter, letterResetCount: metrics.letterResetCount + 1, lastLetterResetFailure: '' })
    publish()
  }

  function jumpFailed(reason: string) {
    metrics.letterResetFailureCount++
    metrics.lastLetterResetFailure = reason
    publish()
  }

  /** Whether friends fill the screen; only at rest, since measuring takes time. */
  const look = useDelay(() => {
    if (!props.active || !list.value)
      return
    if (motion.restsIn())
      return look.restart()
    const { screen, cells } = measure(list.value)
    const coverage = measureContactViewportCoverage(cells, screen)
    metrics.viewportProbeCount++
    metrics.visibleNodeCount = countContactVisibleNodes(cells, screen)
    metrics.viewportCoverageRatio = Math.round(coverage.ratio * 1000) / 1000
    metrics.minViewportCoverageRatio = Math.min(metrics.minViewportCoverageRatio, metrics.viewportCoverageRatio)
    const isUnderfilled = props.rows.length > 0 && coverage.ratio < CONTACT_VIRTUAL_MIN_VIEWPORT_COVERAGE
    underfilledSince = isUnderfilled ? underfilledSince || Date.now() : 0
    metrics.underfilledFrames += Number(isUnderfilled)
    metrics.blankFrames += Number(isUnderfilled && !metrics.visibleNodeCount)
    if (isUnderfilled)
      metrics.maxUnderfilledDurationMs = Math.max(metrics.maxUnderfilledDurationMs, Date.now() - underfilledSince)
    publish()
  }, rest)

  watch(() => scroller.value?.inSight, () => {
    metrics.scrollSamples++
    look.restart()
  })

  return { count, patched, moved, jumped, jumpFailed }
}

export type ListMetrics = ReturnType<typeof useListMetrics>

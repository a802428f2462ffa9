import type { LetterResetFailure } from './useLetterJump'

/** How the list does, for those who look after it; px, bytes and milliseconds. -1 stands for what wasn't measured. */
export const initialMetrics = () => ({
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
  /** looks at nothing but the height, since there were many rows */
  viewportProbeSkippedCount: 0,
  viewportProbeFailureCount: 0,
  /** The last look found no height, and none has come since. */
  viewportProbeBlocked: false,
  viewportProbeSource: '' as '' | 'parent-selector',
  viewportProbeFailureReason: '' as '' | 'paging-measurement-invalid',
  blankFrames: 0,
  underfilledFrames: 0,
  maxUnderfilledDurationMs: 0,
  loadAfterCount: 0,
  loadBeforeCount: 0,
  deferredTrimCount: 0,
  /** how often the list went on below with rows above that it was no longer given */
  continuationCount: 0,
  repairCount: 0,
  anchorDelta: 0,
  maxAnchorDelta: 0,
  anchorCorrectionCount: 0,
  scrollPlacementAttemptCount: 0,
  scrollPlacementConfirmedCount: 0,
  scrollPlacementFailureCount: 0,
  /** how often the blank above the rows changed while the list stayed where it was */
  paddingShiftCount: 0,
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
  letterResetRetryCount: 0,
  letterResetFailureCount: 0,
  lastLetterResetFailure: '' as '' | LetterResetFailure,
  ok: true,
  /** A letter was chosen, and its friends are on their way. */
  letterResetting: false,
  /** Another version waits to take the place of what shows. */
  trimPending: false,
  /** All rows that the list was given show. */
  displayMatchesStore: true,
})

export type Metrics = ReturnType<typeof initialMetrics> & {
  /** what made the list ask for more: a movement towards an edge, or rows that came and weren't enough */
  lastEdgeTrigger?: 'predictive-scroll' | 'guard-rearm'
}

export interface ContactsListMetrics extends Metrics {
  generation: number
  activeLetter: string
  scrollTop: number
  /** 0 while it is unknown */
  viewportHeight: number
  /** A finger holds the list, or it still moves. */
  motionActive: boolean
  touching: boolean
  scrollMotionId: number
}

declare module '@/platform/events' {
  interface AppEvents {
    ContactsWebviewMetrics: ContactsListMetrics
  }
}

/** what only grows */
export type Counter = { [Name in keyof Metrics]-?: Name extends `${string}Count` ? Name : never }[keyof Metrics]

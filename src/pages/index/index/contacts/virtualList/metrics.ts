import type { LetterResetFailure } from './useLetterJump'

/** Metrics of the list for monitoring, in px, bytes and ms. -1 means not measured. */
export const initialMetrics = () => ({
  renderer: 'webview-quillscroll-direct',
  /** the loaded rows, of which only those near the screen are rendered */
  rows: 0,
  maxRows: 0,
  segmentRows: 0,
  /** the friends that are rendered */
  mountedRows: 0,
  maxMountedRows: 0,
  estimatedNodeCount: 0,
  maxEstimatedNodeCount: 0,
  nodeCountSource: 'static-row-estimate',
  visibleNodeCount: -1,
  viewportCoverageRatio: -1,
  minViewportCoverageRatio: 1,
  viewportProbeCount: 0,
  /** measurements that only took the height, because there were too many rendered rows */
  viewportProbeSkippedCount: 0,
  viewportProbeFailureCount: 0,
  /** The last measurement found no height. */
  viewportProbeBlocked: false,
  viewportProbeSource: '' as '' | 'parent-selector',
  viewportProbeFailureReason: '' as '' | 'paging-measurement-invalid',
  /** measurements that found no friend on the screen */
  blankFrames: 0,
  underfilledFrames: 0,
  maxUnderfilledDurationMs: 0,
  loadAfterCount: 0,
  loadBeforeCount: 0,
  deferredTrimCount: 0,
  /** how often rows were added below while rows stayed above that the directory no longer provides */
  continuationCount: 0,
  repairCount: 0,
  anchorDelta: 0,
  maxAnchorDelta: 0,
  anchorCorrectionCount: 0,
  scrollPlacementAttemptCount: 0,
  scrollPlacementConfirmedCount: 0,
  scrollPlacementFailureCount: 0,
  /** how often the height of the spacer changed without a new scroll position */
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
  /** false while rows are missing on the screen, and for good after a failure */
  ok: true,
  /** The member has selected a letter, and its friends are loading. */
  letterResetting: false,
  /** A new revision is waiting to replace the displayed rows. */
  trimPending: false,
  /** All rows of the store are displayed. */
  displayMatchesStore: true,
})

export type Metrics = ReturnType<typeof initialMetrics> & {
  /** The member scrolled near the end of the loaded rows, or past it. Absent if the last request was made at rest. */
  lastEdgeTrigger?: 'predictive-scroll' | 'scrolltolower' | 'scrolltoupper'
}

export interface ContactsListMetrics extends Metrics {
  generation: number
  activeLetter: string
  scrollTop: number
  /** 0 while unknown */
  viewportHeight: number
  /** The member is touching the list, or it is still scrolling. */
  motionActive: boolean
  touching: boolean
  scrollMotionId: number
}

declare module '@/platform/events' {
  interface AppEvents {
    ContactsWebviewMetrics: ContactsListMetrics
  }
}

/** metrics that are only ever incremented */
export type Counter = { [Name in keyof Metrics]-?: Name extends `${string}Count` ? Name : never }[keyof Metrics]

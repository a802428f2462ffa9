import { isRecord } from '@/shared/values'
import type { AlbumSaveSummary } from './album'

export interface ForwardOptions {
  onProgress?: (done: number, total: number, summary: Partial<AlbumSaveSummary>) => void
}

/** Of two steps of a forward, neither fails because the page that listens does. */
export function reportProgress({ onProgress }: ForwardOptions, done: number, total: number, summary: Partial<AlbumSaveSummary> = {}) {
  try {
    onProgress?.(done, total, summary)
  }
  catch (error) {
    console.error('The progress of a forward could not be shown:', error)
  }
}

export const failureText = (failure: unknown) => String((isRecord(failure) ? failure.errMsg || failure.message : failure) ?? '')

/** Other apps say in their own words that the member has changed their mind. */
export const isCancelled = (text: string) => /cancel|-2/.test(text)

/** For finding out why a phone went the long way round. */
export function logStep(step: string, details: object = {}) {
  console.info('[materialForward][momentIntent]', step, details)
}

import { isRecord } from '@/shared/values'
import type { AlbumSaveSummary } from './album'

export interface ForwardOptions {
  onProgress?: (done: number, total: number, summary: Partial<AlbumSaveSummary>) => void
}

/** Catches errors of the callback, so that they don't stop the forward. */
export function reportProgress({ onProgress }: ForwardOptions, done: number, total: number, summary: Partial<AlbumSaveSummary> = {}) {
  try {
    onProgress?.(done, total, summary)
  }
  catch (error) {
    console.error('Reporting the progress of a forward failed:', error)
  }
}

export const failureText = (failure: unknown) => String((isRecord(failure) ? failure.errMsg || failure.message : failure) ?? '')

/** Whether an error text of another app means that the member has cancelled. */
export const isCancelError = (text: string) => /cancel|-2/.test(text)

/** Logs why direct sharing wasn't used on a phone. */
export function logStep(step: string, details: object = {}) {
  console.info('[materialForward][momentIntent]', step, details)
}

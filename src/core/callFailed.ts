import { onErrorCaptured } from 'vue'
import { showToast } from '@/platform/ui'
import { isRecord } from '@/shared/values'

type FailureReason = 'network' | 'timeout' | 'abort' | 'session' | 'upload'

/** A request without a usable reply. The member has seen a message, unless the request was quiet. */
export class CallFailed extends Error {
  readonly reason: FailureReason

  constructor(reason: FailureReason) {
    super(`The call failed: ${reason}`)
    this.name = 'CallFailed'
    this.reason = reason
  }
}

/** Converts a transport error for the caller and shows `message`. An abort is intended and shows nothing. */
export function failureOf(error: unknown, message?: string): CallFailed {
  const reason = isRecord(error) ? error.reason as FailureReason | undefined : undefined
  if (message && reason !== 'abort')
    showToast({ text: message, icon: 'none' })
  return new CallFailed(reason ?? 'network')
}

/**
 * Ignores uncaught `CallFailed` errors, since the member has seen their message. To be called in the setup of the root
 * component: Vue catches errors of event handlers, watchers and hooks before the window does. All other errors pass.
 */
export function ignoreReportedFailures() {
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof CallFailed)
      event.preventDefault()
  })
  onErrorCaptured(error => !(error instanceof CallFailed))
}

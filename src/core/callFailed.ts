import { onErrorCaptured } from 'vue'
import { showToast } from '@/platform/ui'
import { isRecord } from '@/shared/values'

type FailureReason = 'network' | 'timeout' | 'abort' | 'session' | 'upload'

/** A call that brought no reply for its caller. The member has been told, unless the call was quiet. */
export class CallFailed extends Error {
  readonly reason: FailureReason

  constructor(reason: FailureReason) {
    super(`The call failed: ${reason}`)
    this.name = 'CallFailed'
    this.reason = reason
  }
}

/** Turns a failure of the transport into the caller's; an abort was the caller's own wish and needs no message. */
export function failureOf(error: unknown, message?: string): CallFailed {
  const reason = isRecord(error) ? error.reason as FailureReason | undefined : undefined
  if (message && reason !== 'abort')
    showToast({ text: message, icon: 'none' })
  return new CallFailed(reason ?? 'network')
}

/**
 * A failed call that nobody catches has been told already and is no error of the app. For the outermost component, since
 * Vue catches what its event handlers, watchers and hooks leave; everything else goes on to where it always goes.
 */
export function swallowToldFailures() {
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof CallFailed)
      event.preventDefault()
  })
  onErrorCaptured(error => !(error instanceof CallFailed))
}

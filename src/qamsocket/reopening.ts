import { state } from '@/core/state'

let timer: ReturnType<typeof setTimeout> | undefined

/** One reopening waits at a time, and only for the member who was connected. */
export function reopenAfter(delay: number, open: () => void) {
  cancelReopening()
  const { uid } = state.userinfo
  timer = setTimeout(() => {
    if (state.userinfo.uid === uid)
      open()
  }, delay)
}

export function cancelReopening() {
  clearTimeout(timer)
}

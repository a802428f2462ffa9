import { state } from '@/core/state'

let timer: ReturnType<typeof setTimeout> | undefined

/** One reopening waits at a time, and only for the member who was connected. */
export function reconnectAfter(delay: number, open: () => void) {
  cancelReconnect()
  const { uid } = state.userinfo
  timer = setTimeout(() => {
    if (state.userinfo.uid === uid)
      open()
  }, delay)
}

export function cancelReconnect() {
  clearTimeout(timer)
}

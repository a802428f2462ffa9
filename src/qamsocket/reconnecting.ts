import { state } from '@/core/state'

let timer: ReturnType<typeof setTimeout> | undefined

/** Reconnects after a delay, unless another member has signed in. A new call replaces the pending one. */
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

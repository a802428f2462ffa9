import { onScopeDispose, ref } from 'vue'
import { core } from '@/core'
import { emit } from '@/platform/events'
import { onShow, usePage } from '@/platform/pages'
import { queryGrant, type Grant } from './grant'

const MESSAGE_MILLISECONDS = 1200
const GRANT_MILLISECONDS = 3000

/** What follows a payment: everybody hears of it, the member sees what it earned, and the right page comes. */
export function useSuccess() {
  const grant = ref<Grant>()
  const { isOnTop } = usePage()
  const leaving = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  let target = ''
  let isDue = false

  /** Another page may lie above by now; it stays until the member comes back. */
  function follow() {
    isDue = true
    if (target && isOnTop())
      core.toast('', target, 'redirect')
  }

  async function succeed(tid: string, next: string) {
    target = next
    emit('ProxyPayPaid', { tid })
    grant.value = await queryGrant(tid, leaving.signal)
    if (leaving.signal.aborted)
      return
    // The popup says it too, and a toast would lie over its number.
    if (!grant.value)
      core.toast('支付成功', undefined, 'success')
    timer = setTimeout(follow, grant.value ? GRANT_MILLISECONDS : MESSAGE_MILLISECONDS)
  }

  onShow(() => {
    if (isDue)
      follow()
  })
  onScopeDispose(() => {
    leaving.abort()
    clearTimeout(timer)
  })
  return { grant, succeed }
}

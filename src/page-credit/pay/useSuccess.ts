import { onScopeDispose, ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { emit } from '@/platform/events'
import { onShow, usePage } from '@/platform/pages'
import { queryGrant, type Grant } from './grant'

/** ms for which the message or the popup is shown before the next page opens */
const MESSAGE_DURATION = 1200
const GRANT_DURATION = 3000

/** After a payment: notifies other pages, shows the granted flow tickets, and opens the next page. */
export function useSuccess() {
  const grant = ref<Grant>()
  const { isOnTop } = usePage()
  const leaving = new AbortController()
  const reading = useDelay(follow, () => grant.value ? GRANT_DURATION : MESSAGE_DURATION)
  let target = ''
  let isDue = false

  /** Opens the next page, or waits until this page is on top again. */
  function follow() {
    isDue = true
    if (target && isOnTop())
      core.toast('', target, 'redirect')
  }

  async function succeed(tid: string, next: string) {
    target = next
    emit('ProxyPayPaid', { tid })
    if (leaving.signal.aborted) {
      core.toast('支付成功')
      return
    }
    grant.value = await queryGrant(tid, leaving.signal)
    if (leaving.signal.aborted)
      return
    // The popup reports the success as well, and a toast would cover its number.
    if (!grant.value)
      core.toast('支付成功', undefined, 'success')
    reading.restart()
  }

  onShow(() => {
    if (isDue)
      follow()
  })
  onScopeDispose(() => leaving.abort())
  return { grant, succeed }
}

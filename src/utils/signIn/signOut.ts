import { until } from '@vueuse/core'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { relaunch } from '@/core/openModes'
import { outbox, retryOutbox } from '@/core/outbox'
import { topPage } from '@/platform/pages'
import { hideToast, showToast } from '@/platform/ui'

/** ms; a slow server doesn't keep the member from signing out */
const SENDING_TIME = 5000

const { runExclusive } = useBusy()

export function signOut(query: Record<string, string> = {}) {
  try {
    core.logout()
  }
  catch (error) {
    console.error('Signing out failed:', error)
  }
  core.navito('auth/index', query, relaunch)
}

const isSending = () => core.networkState && outbox.value.some(({ stopped }) => !stopped)

/**
 * To be called before the member is signed out, which deletes their unsent messages. These get some time to be sent; if
 * some are left, the member is asked how many may be lost. Otherwise the given question is asked, if any.
 */
export const confirmSignOut = (title: string, question = '') => runExclusive(async () => {
  const page = topPage()?.id
  if (isSending()) {
    showToast({ text: '正在发送消息', icon: 'loading', duration: SENDING_TIME })
    retryOutbox()
    await until(isSending).toBe(false, { timeout: SENDING_TIME })
    hideToast()
  }
  if (topPage()?.id !== page)
    return false
  const unsent = outbox.value.filter(({ deleted }) => !deleted).length
  const content = unsent ? `还有${unsent}条消息没有发出，退出后会丢失` : question
  return !content || core.confirm(content, title)
})

export async function switchAccount() {
  if (await confirmSignOut('切换账号', '退出后需要重新登录'))
    signOut()
}

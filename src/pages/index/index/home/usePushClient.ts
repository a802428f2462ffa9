import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { androidNotifications } from '@/platform/androidNotifications'
import { useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { pushClientId } from '@/platform/push'
import { qamsocket } from '@/qamsocket'

/** ms before each attempt: the phone's push service may not be ready when the app starts */
const delays = [0, 3000, 10_000, 30_000]
const chatModes = ['privateChat', 'groupChat', 'walletNotice']

/** Registers this phone for push notifications after each connection of the socket. */
export function usePushClient() {
  const { isOnTop } = usePage()
  let timer: ReturnType<typeof setTimeout> | undefined

  function attempt(number: number) {
    clearTimeout(timer)
    const delay = delays[number]
    if (delay === undefined)
      return
    const thisAttempt = timer = setTimeout(async () => {
      const clientid = await pushClientId()
      if (thisAttempt !== timer)
        return
      if (clientid)
        await core.get('jpush/client', { clientid }, { quiet: true }).catch(() => {})
      else
        attempt(number + 1)
    }, delay)
  }

  // Huawei and Honor phones don't wake the app for a message, so an app in the background shows the notification itself.
  useEvent('addNotification', async (request) => {
    const isShown = isOnTop() && document.visibilityState === 'visible'
    if (isShown || !androidNotifications() || !chatModes.includes(request.extras.mode))
      return
    const { showIncomingMessageNotification } = await import('@/utils/huaweiPush')
    showIncomingMessageNotification(request)
  })
  useEvent('QamSocketConnect', () => attempt(0))
  // The socket may have connected before this page was created.
  if (qamsocket.Connected)
    attempt(0)
  onScopeDispose(() => {
    clearTimeout(timer)
    timer = undefined
  })
}

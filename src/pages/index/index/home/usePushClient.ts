import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { pushClientId } from '@/platform/push'
import { qamsocket } from '@/qamsocket'
import { showIncomingMessageNotification } from '@/utils/huaweiPush'

/** The phone's push service may need a while after the start of the app. */
const delays = [0, 3000, 10_000, 30_000]
const chatModes = ['privateChat', 'groupChat', 'walletNotice']

/** Tells the server, after every handshake, where its notifications reach this member. */
export function usePushClient() {
  const { isOnTop } = usePage()
  let timer: ReturnType<typeof setTimeout> | undefined

  function attempt(number: number) {
    clearTimeout(timer)
    const delay = delays[number]
    if (delay === undefined)
      return
    const turn = timer = setTimeout(async () => {
      const clientid = await pushClientId()
      if (turn !== timer)
        return
      if (clientid)
        await core.get('jpush/client', { clientid }, { quiet: true }).catch(() => {})
      else
        attempt(number + 1)
    }, delay)
  }

  // Huawei and Honor phones wake no app for a message: one that runs behind another tells of it itself.
  useEvent('addNotification', (request) => {
    const isShown = isOnTop() && document.visibilityState === 'visible'
    if (!isShown && chatModes.includes(request.extras.mode))
      showIncomingMessageNotification(request)
  })
  useEvent('QamSocketConnect', () => attempt(0))
  // The socket may have been quicker than this page.
  if (qamsocket.Connected)
    attempt(0)
  onScopeDispose(() => {
    clearTimeout(timer)
    timer = undefined
  })
}

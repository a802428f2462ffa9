import { onScopeDispose } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { pushClientId } from '@/platform/push'
import { qamsocket } from '@/qamsocket'

/** The phone's push service may need a while after the start of the app. */
const delays = [0, 3000, 10_000, 30_000]

/** Tells the server, after every handshake, where its notifications reach this member. */
export function usePushClient() {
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

  useEvent('QamSocketConnect', () => attempt(0))
  // The socket may have been quicker than this page.
  if (qamsocket.Connected)
    attempt(0)
  onScopeDispose(() => {
    clearTimeout(timer)
    timer = undefined
  })
}

import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'

interface Toggle {
  method?: 'get' | 'post'
  /** the state that the member sees */
  isOn: boolean
  /** loads and shows the present state; undefined if the server doesn't tell */
  load: () => Promise<boolean | undefined>
}

const running = new Set<string>()
/** The requests without an answer, after which the state couldn't be loaded either. */
const unclear = new Set<string>()

/**
 * For routes that switch something on if it is off, and off if it is on, such as a like. A second request would undo the
 * first, so there is only one at a time, and after a lost answer the present state decides whether another one is sent.
 * Returns undefined if the answer was lost, but the change was made.
 * @shaped
 */
export async function toggle<Reply extends object = ServerReply>(route: string, data: Record<string, unknown>, { method = 'get', isOn, load }: Toggle): Promise<Reply | undefined> {
  const key = JSON.stringify([core.userinfo.uid, route, data])
  if (running.has(key))
    throw new CallFailed('abort')

  async function isDone() {
    const now = await load()
    unclear.delete(key)
    return now === !isOn
  }

  running.add(key)
  try {
    if (unclear.has(key) && await isDone())
      return
    // Its own key, since an unchanged repetition is meant as the next change.
    return await core[method]<Reply>(route, data, { quiet: true, requestid: newId() }).catch(async (error: unknown) => {
      if (error instanceof CallFailed && error.reason === 'session')
        throw error
      unclear.add(key)
      if (!await isDone())
        throw error
      return undefined
    })
  }
  catch (error) {
    if (error instanceof CallFailed && error.reason !== 'session' && error.reason !== 'abort')
      core.toast('网络链接失败')
    throw error
  }
  finally {
    running.delete(key)
  }
}

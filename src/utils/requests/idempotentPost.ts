import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { newId } from '@/platform/newId'

type PostOptions = Parameters<typeof core.post>[2]

/**
 * Gives a `core.post` for what must not be done twice because it costs or creates something: an order, an exchange, an
 * import. Until the server has answered, a request with the same data keeps its idempotency key, whatever else the app
 * posts in between. `core.post` alone gives the key up after the next POST of the same kind.
 */
export function idempotentPost() {
  let unanswered = ''
  let requestid = ''

  /**
   * Anything but a record is no answer of the server and counts as a failed call. `identity` tells requests apart
   * where the data also hold something that changes by itself.
   * @shaped
   */
  async function post<Reply extends object>(route: string, data: Record<string, unknown>, options?: PostOptions, identity = data): Promise<Reply> {
    const request = JSON.stringify([route, identity])
    if (unanswered !== request) {
      unanswered = request
      requestid = newId()
    }
    const reply = await core.post<Reply | string | null>(route, data, { ...options, requestid })
    if (!reply || typeof reply !== 'object') {
      if (!options?.quiet)
        core.toast(options?.failureText ?? '网络链接失败')
      throw new CallFailed('network')
    }
    unanswered = ''
    return reply
  }

  return post
}

/**
 * Saves a draft that the member goes on editing after a lost answer. The server may have created something of the first
 * version, and the edited one must not create a second. So the first version is sent again before the edited one.
 * `send` throws when no answer comes.
 */
export function createOnce(isNew: () => boolean, send: (draft: string) => Promise<boolean>) {
  let unanswered: string | undefined

  async function attempt(draft: string): Promise<boolean> {
    unanswered = isNew() ? draft : undefined
    const isTaken = await send(draft)
    unanswered = undefined
    return isTaken
  }

  return async (draft: string): Promise<boolean> =>
    (unanswered === undefined || unanswered === draft || await attempt(unanswered)) && attempt(draft)
}

import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { newId } from '@/platform/newId'

type PostOptions = Parameters<typeof core.post>[2]

/**
 * For what mustn't be done twice. The server may have done what nobody has answered yet: asked again in the same
 * words, it is the same request.
 */
export function unansweredRequest() {
  let asked = ''
  let requestid = ''

  function idFor(question: unknown): string {
    const words = JSON.stringify(question)
    if (asked !== words) {
      asked = words
      requestid = newId()
    }
    return requestid
  }

  function answered() {
    asked = ''
  }

  /**
   * The answer; what a broken connection or a proxy leaves is none and counts as a failed call.
   * @shaped
   */
  async function post<Reply extends object>(route: string, data: Record<string, unknown>, options?: PostOptions): Promise<Reply> {
    const reply = await core.post<Reply | string | null>(route, data, { ...options, requestid: idFor([route, data]) })
    if (!reply || typeof reply !== 'object') {
      if (!options?.quiet)
        core.toast(options?.failureText ?? '网络链接失败')
      throw new CallFailed('network')
    }
    answered()
    return reply
  }

  return { idFor, answered, post }
}

/**
 * For what is written on while nobody has answered: the server may have made something new of the words that were sent
 * first, and the changed ones mustn't make a second. So those are sent once more before; `send` throws without an answer.
 */
export function onceNew(isNew: () => boolean, send: (words: string) => Promise<boolean>) {
  let unanswered: string | undefined

  async function ask(words: string): Promise<boolean> {
    unanswered = isNew() ? words : undefined
    const isTaken = await send(words)
    unanswered = undefined
    return isTaken
  }

  return async (words: string): Promise<boolean> =>
    (unanswered === undefined || unanswered === words || await ask(unanswered)) && ask(words)
}

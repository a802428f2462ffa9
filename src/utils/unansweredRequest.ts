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

  /** The answer; what a broken connection or a proxy leaves is none and counts as a failed call. */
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

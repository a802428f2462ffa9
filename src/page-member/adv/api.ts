import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { isRefused, payloadOf } from '@/utils/requests/replyPayload'

type Options = Parameters<typeof core.request>[3] & {
  /** what the log says besides */
  context?: Record<string, unknown>
}

interface Answer<Payload> {
  payload: Partial<Payload>
  /** what the server says instead */
  refusal?: ServerReply
}

const log = (route: string, trouble: Record<string, unknown>) => console.error('[rewardad][api]', route, trouble)

/**
 * Asks the server for something of the reward feed. Gives nothing when no answer came.
 * @shaped
 */
export async function askRewardAd<Payload extends object>(
  route: string,
  data?: Record<string, unknown>,
  { context, ...options }: Options = {},
  method: 'GET' | 'POST' = 'GET',
): Promise<Answer<Payload> | undefined> {
  try {
    const reply = await core.request<unknown>(`rewardad/${route}`, method, data, options)
    // The error page of a proxy is no answer.
    if (!isRecord(reply))
      throw new CallFailed('network')
    if (!isRefused(reply))
      return { payload: payloadOf<Payload>(reply) }
    log(route, { kind: 'biz', type: reply.type, message: reply.message, ...context })
    return { payload: payloadOf<Payload>(reply), refusal: reply }
  }
  catch (error) {
    if (!(error instanceof CallFailed) || error.reason === 'session')
      throw error
    if (error.reason !== 'abort')
      log(route, { kind: 'network', message: error.message, ...context })
  }
}

/**
 * For what changes something: the page tells of failures itself.
 * @shaped
 */
export const postRewardAd = <Payload extends object>(route: string, data?: Record<string, unknown>, options?: Options) =>
  askRewardAd<Payload>(route, data, { quiet: true, ...options }, 'POST')

export const refusalText = ({ message }: ServerReply, otherwise: string) => String(message || otherwise)

import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'

type Options = Parameters<typeof core.request>[3] & {
  /** added to the log entry of a failure */
  context?: Record<string, unknown>
}

interface Answer<Payload> {
  payload: Partial<Payload>
  /** the reply of a server that refused */
  refusal?: ServerReply
}

const log = (route: string, details: Record<string, unknown>) => console.error('[rewardad][api]', route, details)

/**
 * Calls a route of the reward feed. Returns undefined if the call failed.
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
    if (!isRecord(reply))
      throw new CallFailed('network')
    if (!isRefused(reply))
      return { payload: nestedPayloadOf<Payload>(reply) }
    log(route, { kind: 'biz', type: reply.type, message: reply.message, ...context })
    return { payload: nestedPayloadOf<Payload>(reply), refusal: reply }
  }
  catch (error) {
    if (!(error instanceof CallFailed) || error.reason === 'session')
      throw error
    if (error.reason !== 'abort')
      log(route, { kind: 'network', message: error.message, ...context })
  }
}

/**
 * Posts a change. The caller shows failures to the member.
 * @shaped
 */
export const postRewardAd = <Payload extends object>(route: string, data?: Record<string, unknown>, options?: Options) =>
  askRewardAd<Payload>(route, data, { quiet: true, ...options }, 'POST')

export const refusalText = ({ message }: ServerReply, otherwise: string) => String(message || otherwise)

import { core } from '@/core'
import { isRecord } from '@/shared/values'
import { dataOf } from './requests/replyPayload'

/**
 * The payload of an assistant route: `message`, or the reply itself.
 * @shaped
 */
export function messagePayloadOf<Data extends object>(reply: unknown): Partial<Data> {
  const source = isRecord(reply) && isRecord(reply.message) ? reply.message : dataOf<unknown>(reply)
  return isRecord(source) ? source as Partial<Data> : {}
}

export const isBotError = (reply: unknown) => !isRecord(reply) || reply.type === 'error'

type CallOptions = Parameters<typeof core.get>[2]

/**
 * The payload of an assistant route; undefined after a refusal, which the member has seen.
 * @shaped
 */
export async function getBotData<Data extends object>(route: string, data?: Record<string, unknown>, options?: CallOptions): Promise<Partial<Data> | undefined> {
  return payloadOrReport<Data>(await core.get(route, data, options))
}

/**
 * As `getBotData`, with a POST request.
 * @shaped
 */
export async function postBotData<Data extends object>(route: string, data: Record<string, unknown>, options?: CallOptions): Promise<Partial<Data> | undefined> {
  return payloadOrReport<Data>(await core.post(route, data, options))
}

/** @shaped */
function payloadOrReport<Data extends object>(reply: unknown): Partial<Data> | undefined {
  if (!isBotError(reply))
    return messagePayloadOf<Data>(reply)
  // Anything else, such as a bare number, has no message to show.
  if (!core.report(reply))
    core.toast('网络链接失败')
}

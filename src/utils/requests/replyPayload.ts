import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'

/**
 * The payload of a reply: the first record among `redirect`, `data` and `result`, else the reply itself.
 * @shaped
 */
export function nestedPayloadOf<Payload extends object>(reply: unknown): Partial<Payload> {
  if (!isRecord(reply))
    return {}
  return ([reply.redirect, reply.data, reply.result].find(isRecord) ?? reply) as Partial<Payload>
}

/**
 * A reply of a route whose successes bring their data together with a text. Without the text nobody takes them for a
 * message.
 * @shaped
 */
export function dataOf<Reply>(reply: Reply): Reply {
  if (!isRecord(reply) || reply.type !== 'success')
    return reply
  const data = { ...reply }
  delete data.message
  return data
}

/** Whether a reply reports a failure. Data without a `type` doesn't. */
export const isRefused = (reply: unknown): reply is ServerReply => isRecord(reply) && reply.type !== undefined && reply.type !== 'success'

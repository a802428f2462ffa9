import { isRecord } from '@/core/values'

/** What a route of the assistant gives: in `message`, or the reply itself. */
export function payloadOf<Data extends object>(reply: unknown): Partial<Data> {
  const source = isRecord(reply) && reply.message ? reply.message : reply
  return isRecord(source) ? source as Partial<Data> : {}
}

export const isRefused = (reply: unknown) => !isRecord(reply) || reply.type === 'error'

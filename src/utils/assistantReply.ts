import { core } from '@/core'
import { isRecord } from '@/shared/values'

/**
 * What a route of the assistant gives: in `message`, or the reply itself.
 * @shaped
 */
export function messagePayloadOf<Data extends object>(reply: unknown): Partial<Data> {
  const source = isRecord(reply) && reply.message ? reply.message : reply
  return isRecord(source) ? source as Partial<Data> : {}
}

export const isRefused = (reply: unknown) => !isRecord(reply) || reply.type === 'error'

type CallOptions = Parameters<typeof core.get>[2]

/**
 * What a route of the assistant gives, or nothing once the member has been told why not.
 * @shaped
 */
export async function askBot<Data extends object>(route: string, data?: Record<string, unknown>, options?: CallOptions): Promise<Partial<Data> | undefined> {
  return told<Data>(await core.get(route, data, options))
}

/**
 * The same for what changes something.
 * @shaped
 */
export async function tellBot<Data extends object>(route: string, data: Record<string, unknown>, options?: CallOptions): Promise<Partial<Data> | undefined> {
  return told<Data>(await core.post(route, data, options))
}

function told<Data extends object>(reply: unknown): Partial<Data> | undefined {
  if (!isRefused(reply))
    return messagePayloadOf<Data>(reply)
  // The error page of a proxy says nothing that can be shown.
  if (!core.report(reply))
    core.toast('网络链接失败')
}

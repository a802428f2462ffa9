import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'

const isEmpty = (value: unknown) => !value || (typeof value === 'object' && !Object.keys(value).length)

/** Data replies of the plan have the type "success" or none. Any other type is a refusal. */
export function isRefusal(reply: unknown): boolean {
  return isRecord(reply) && Boolean(reply.type) && !core.isSuccess(reply)
}

/**
 * The data of a reply, from `redirect` or else from `data`.
 * @shaped
 */
export function planPayloadOf<Payload extends object>({ redirect, data }: { redirect?: unknown, data?: unknown }): Payload {
  return [redirect, data].find(value => !isEmpty(value)) as Payload | undefined ?? {} as Payload
}

/**
 * The data of one of the plan's routes. Returns undefined after a refusal, which it shows to the member.
 * @shaped
 */
export async function getPlanData<Payload extends object>(route: string, data?: Record<string, unknown>): Promise<Payload | undefined> {
  const reply = await core.get<ServerReply | null>(route, data)
  if (!reply || isRefusal(reply)) {
    core.report(reply)
    return undefined
  }
  return planPayloadOf<Payload>(reply)
}

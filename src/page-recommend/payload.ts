import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'

const isEmpty = (value: unknown) => !value || (typeof value === 'object' && !Object.keys(value).length)

/** What the plan's routes answer lies within a success; a refusal has a type of its own. */
export function isRefusal(reply: unknown): boolean {
  return isRecord(reply) && Boolean(reply.type) && !core.isSuccess(reply)
}

/** @shaped */
export function payloadOf<Payload extends object>({ redirect, data }: { redirect?: unknown, data?: unknown }): Payload {
  return [redirect, data].find(value => !isEmpty(value)) as Payload | undefined ?? {} as Payload
}

/**
 * The data of one of the plan's routes, or nothing once the member has been told why not.
 * @shaped
 */
export async function askPlan<Payload extends object>(route: string, data?: Record<string, unknown>): Promise<Payload | undefined> {
  const reply = await core.get<ServerReply | null>(route, data)
  if (!reply || isRefusal(reply)) {
    core.report(reply)
    return undefined
  }
  return payloadOf<Payload>(reply)
}

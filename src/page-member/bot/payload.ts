import { core } from '@/core'
import type { ServerReply } from '@/core/record'
import { isRecord } from '@/core/values'
import type { BotInfo } from './record'

/** What a route of the assistant gives: in `message`, or the reply itself. */
export function payloadOf<Data extends object>(reply: unknown): Partial<Data> {
  const source = isRecord(reply) && reply.message ? reply.message : reply
  return isRecord(source) ? source as Partial<Data> : {}
}

export const isRefused = (reply: unknown) => !isRecord(reply) || reply.type === 'error'

/** The state of the member's assistant, or why there is none. */
export async function askAssistant(): Promise<Partial<BotInfo> | ServerReply> {
  const reply = await core.get<Record<string, unknown> | null>('member.bot')
  return reply?.type === 'error' ? { message: '', ...reply, type: 'error' } : payloadOf<BotInfo>(reply)
}

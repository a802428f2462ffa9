import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { messagePayloadOf } from '@/utils/assistantReply'
import type { BotInfo } from './bot.dto'

/** Loads the state of the member's assistant, or the server's refusal. */
export async function askAssistant(): Promise<Partial<BotInfo> | ServerReply> {
  const reply = await core.get<Record<string, unknown> | null>('member.bot')
  return reply?.type === 'error' ? { message: '', ...reply, type: 'error' } : messagePayloadOf<BotInfo>(reply)
}

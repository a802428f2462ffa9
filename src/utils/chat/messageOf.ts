import type { ChatMessage } from '@/shared/chat'
import { shapeOf } from '@/core/shapes'
import { isRecord } from '@/shared/values'

const shape = shapeOf<ChatMessage>()

/** The message that a reply brings as its `message`; nothing when that only says why there is none. */
export function messageOf(reply: unknown): ChatMessage | undefined {
  const message = isRecord(reply) ? reply.message : undefined
  return isRecord(message) && message.id ? shape.take(message) : undefined
}

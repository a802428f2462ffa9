import { shapeOf } from '@/core/shapes'
import type { ChatMessage } from '@/shared/chat'
import { isRecord } from '@/shared/values'

const shape = shapeOf<ChatMessage>()

/** The chat message in a reply; undefined when `reply.message` is an error text. */
export function messageOf(reply: unknown): ChatMessage | undefined {
  const message = isRecord(reply) ? reply.message : undefined
  return isRecord(message) && message.id ? shape.take(message) : undefined
}

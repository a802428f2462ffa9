import { core } from '@/core'
import type { ChatMessage } from '@/shared/chat'
import { isRecord } from '@/shared/values'
import { messageOf } from '@/utils/chat/messageOf'
import type { PostReply } from './conversation.dto'

const limitTexts = ['最多发言', '超出群发言次数', '发言次数已达上限']

/** The message as the server has stored it; undefined when the server refused it. */
export function storedMessage(reply: PostReply | undefined): ChatMessage | undefined {
  return reply?.status === 1 || core.isSuccess(reply) ? messageOf(reply) : undefined
}

/** Why the server refused a message. */
export function refusalText({ message }: PostReply): string {
  const text = isRecord(message) ? message.message : message
  return typeof text === 'string' ? text : ''
}

/** The member has sent as many messages as are allowed in a day. */
export const isDailyLimit = (reply: PostReply | undefined) => isRecord(reply) && limitTexts.some(limit => refusalText(reply).includes(limit))

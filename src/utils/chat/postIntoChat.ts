import { core } from '@/core'
import { type ChatMessage, conversationKey, kinds } from '@/shared/chat'
import { type OnceOptions, postOnce } from '@/utils/requests/postOnce'
import { HistoryRefused, loadMessagesBackTo } from './storedMessages'

/** Messages with a known reply. They can't be the result of a request whose reply was lost. */
export const confirmedMessages = new Set<ChatMessage['id']>()

interface MessageOptions extends OnceOptions {
  /** the kind of message, if the route always creates the same */
  kind?: number
}

/** For routes that create a message in a conversation, such as sharing a link. A retry doesn't create it twice. */
export function postIntoChat(place: { type: string, cid: number | string }, route: string, data: Record<string, unknown>, { kind, ...options }: MessageOptions = {}) {
  return postOnce(route, data, {
    list: after => loadMessagesBackTo(place, after).catch((error: unknown) => error instanceof HistoryRefused ? undefined : Promise.reject(error)),
    isOwn: ({ id, uid, highmode }) => uid === core.userinfo.uid && (kind ? highmode === kind : highmode !== kinds.system) && !confirmedMessages.has(id),
    answer: message => ({ type: 'success', message }),
    place: conversationKey(place),
  }, options)
}

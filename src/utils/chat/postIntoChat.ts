import { core } from '@/core'
import { type ChatMessage, conversationKey } from '@/shared/chat'
import { postOnce } from '@/utils/requests/postOnce'

/** Messages with a known reply. They can't be the result of a request whose reply was lost. */
export const confirmedMessages = new Set<ChatMessage['id']>()

/** For routes that create a message in a conversation, such as sharing a link. A retry doesn't create it twice. */
export function postIntoChat(place: { type: string, cid: number | string }, route: string, data: Record<string, unknown>, mask = false) {
  const { type: dialogtype, cid } = place

  async function list() {
    const { messages } = await core.get<{ messages: ChatMessage[] }>('dialog', { cid, dialogtype, lastid: 0 }, { quiet: true })
    return messages.filter(({ id, uid }) => uid === core.userinfo.uid && !confirmedMessages.has(id))
  }

  return postOnce(route, data, { list, answer: message => ({ type: 'success', message }), place: conversationKey(place) }, { mask })
}

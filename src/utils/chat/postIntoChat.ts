import { core } from '@/core'
import { type ChatMessage, conversationKey } from '@/shared/chat'
import { postOnce } from '@/utils/requests/postOnce'

/** Messages that the server has confirmed to this phone: none of them is what an unanswered request has made. */
export const confirmedMessages = new Set<ChatMessage['id']>()

/** For what the server itself puts into a conversation, such as a shared link. */
export function postIntoChat(place: { type: string, cid: number | string }, route: string, data: Record<string, unknown>, mask = false) {
  const { type: dialogtype, cid } = place

  async function list() {
    const { messages } = await core.get<{ messages: ChatMessage[] }>('dialog', { cid, dialogtype, lastid: 0 }, { quiet: true })
    return messages.filter(({ id, uid }) => uid === core.userinfo.uid && !confirmedMessages.has(id))
  }

  return postOnce(route, data, { list, answer: message => ({ type: 'success', message }), place: conversationKey(place) }, { mask })
}

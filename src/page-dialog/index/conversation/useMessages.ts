import { reactive, toRaw, watch } from 'vue'
import { core } from '@/core'
import { type ChatMessage, isNotice, kinds } from '@/shared/chat'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { readCard } from '@/core/messageCards'
import { newConversation } from './newConversation'
import { isSending, newestId, receiveMessages, sameId, storedId } from './rows'
import type { ConversationRecord } from './types'
import { useListScroll } from './useListScroll'

/** So many of the newest messages stay on the phone, also to be read offline. */
export const rowsKept = 200

/** The open conversation's record with its rows: the list that shows them and their copy on the phone. */
export function useMessages() {
  const chat: ConversationRecord = reactive(newConversation())
  const list = useListScroll(chat)

  const isOwners = () => chat.owner > 0 && chat.owner === core.userinfo.uid
  const findMessage = (id: unknown) => chat.data.messages.find(message => sameId(message.id, id))

  /** The one way to change which rows there are; a row itself may be written to. */
  function changeRows(change: (rows: ChatMessage[]) => ChatMessage[]) {
    chat.data.messages = change(toRaw(chat.data.messages))
  }

  /** Takes in new messages, from wherever they come. */
  function addMessages(messages: ChatMessage[]) {
    if (!isOwners())
      return
    changeRows(rows => receiveMessages(rows, messages.map(readCard), chat.owner))
    chat.data.lastid = Math.max(chat.data.lastid, newestId(messages))
    void list.GotoLastmsg()
    DialogCache()
  }

  /** An invitation was answered here. */
  function onOperatorInviteUpdated({ id, message, special }: Pick<ChatMessage, 'id' | 'message' | 'special'>) {
    changeRows(rows => rows.map(row => sameId(row.id, id) ? readCard({ ...row, message, special }) : row))
    DialogCache()
  }

  /** Somebody has read a message; a private peer has then read all that came before it, too. */
  function countReader(mid: ChatMessage['id']) {
    const { messages } = chat.data
    const id = storedId({ id: mid })
    // The answer to a message just sent may come after the news that it was read.
    const row = findMessage(mid) ?? (id > newestId(messages) ? messages.find(isSending) : undefined)
    if (chat.type === 'group') {
      if (row)
        row.isread += 1
      return
    }
    for (const message of messages) {
      if (!message.isread && (message === row || (storedId(message) && storedId(message) <= id)))
        message.isread = 1
    }
  }

  const pictures = () => toRaw(chat.data.messages).filter(({ highmode }) => highmode === kinds.image)
  /** For the viewer, which shows them among others. */
  const midOfImage = (address: string) => pictures().findLast(({ message }) => message === address)?.id

  // The same list with other contents, so that no row is drawn again for it.
  watch(() => chat.data.messages, () => {
    chat.chatimages.splice(0, chat.chatimages.length, ...new Set(pictures().map(({ message }) => message)))
  })

  /** Keeps the newest rows on the phone. Notices aren't kept, and nothing is for a member who has left. */
  function DialogCache() {
    if (isNotice(chat) || !isOwners())
      return
    const { messages, title, lastid, firstid } = toRaw(chat.data)
    const message = toRaw(messages).slice(-rowsKept)
    const first = message.find(storedId)
    void core.cacheset(conversationCacheKey(chat.type, chat.chatid), {
      lastid,
      firstid: first && message.length < messages.length ? storedId(first) : firstid,
      message,
      title,
      hasRemain: chat.chatHasRemain,
      postApi: { ...chat.postApi },
      cleared: chat.cleared,
    } satisfies ConversationCache)
  }

  return {
    chat,
    ...list,
    /** the page's member is still the signed-in one */
    isOwners,
    findMessage,
    changeRows,
    addMessages,
    onOperatorInviteUpdated,
    countReader,
    midOfImage,
    /** Call it after a change of rows that should outlive the page. */
    DialogCache,
    /** At once, so that the page is drawn with the messages that it showed last. */
    readCache: () => isNotice(chat) ? null : core.cachereadsync<ConversationCache>(conversationCacheKey(chat.type, chat.chatid)),
    dropCache: () => core.cacheremove(conversationCacheKey(chat.type, chat.chatid)),
  }
}

export type Messages = ReturnType<typeof useMessages>

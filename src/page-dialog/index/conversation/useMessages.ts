import { reactive, toRaw, watch } from 'vue'
import { core } from '@/core'
import { type ConversationCache, conversationCacheKey } from '@/core/conversationCache'
import { readCard } from '@/core/messageCards'
import { type ChatMessage, isNotice, kinds } from '@/shared/chat'
import { newConversation } from './newConversation'
import { isSending, newestId, receiveMessages, sameId, storedId } from './rows'
import type { ConversationRecord } from './types'
import { useListScroll } from './useListScroll'

/** The newest messages are cached, so that they can be read offline. */
export const MAX_CACHED_ROWS = 200

/** The state of the open conversation, with its list of messages and their cache. */
export function useMessages() {
  const chat: ConversationRecord = reactive(newConversation())
  const list = useListScroll(chat)

  const isOwners = () => chat.owner > 0 && chat.owner === core.userinfo.uid
  const findMessage = (id: unknown) => chat.data.messages.find(message => sameId(message.id, id))

  /** Adds, removes or replaces rows. Only fields of a row may be changed directly. */
  function changeRows(change: (rows: ChatMessage[]) => ChatMessage[]) {
    chat.data.messages = change(toRaw(chat.data.messages))
  }

  /** Adds messages from the server. */
  function addMessages(messages: ChatMessage[]) {
    if (!isOwners())
      return
    changeRows(rows => receiveMessages(rows, messages.map(readCard), chat.owner))
    chat.data.lastid = Math.max(chat.data.lastid, newestId(messages))
    void list.GotoLastmsg()
    DialogCache()
  }

  /** The member has answered an operator's invitation. */
  function onOperatorInviteUpdated({ id, message, special }: Pick<ChatMessage, 'id' | 'message' | 'special'>) {
    changeRows(rows => rows.map(row => sameId(row.id, id) ? readCard({ ...row, message, special }) : row))
    DialogCache()
  }

  /** Updates the read marks. In a private chat all earlier messages then count as read, too. */
  function countReader(mid: ChatMessage['id']) {
    const { messages } = chat.data
    const id = storedId({ id: mid })
    // The read event may arrive before the reply to the request that sent the message.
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
  /** The message of a picture in the picture viewer. */
  const midOfImage = (address: string) => pictures().findLast(({ message }) => message === address)?.id

  // Changes the array in place: a new one would render every row again.
  watch(() => chat.data.messages, () => {
    chat.chatimages.splice(0, chat.chatimages.length, ...new Set(pictures().map(({ message }) => message)))
  })

  /** Caches the newest rows, but not those of notices or of a member who has signed out. */
  function DialogCache() {
    if (isNotice(chat) || !isOwners())
      return
    const { messages, title, lastid, firstid } = toRaw(chat.data)
    const message = toRaw(messages).slice(-MAX_CACHED_ROWS)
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
    /** The member who opened the page is still signed in. */
    isOwners,
    findMessage,
    changeRows,
    addMessages,
    onOperatorInviteUpdated,
    countReader,
    midOfImage,
    /** Has to be called after a change that should be cached. */
    DialogCache,
    /** Synchronous, so that the first render already shows the cached messages. */
    readCache: () => isNotice(chat) ? null : core.cachereadsync<ConversationCache>(conversationCacheKey(chat.type, chat.chatid)),
    dropCache: () => core.cacheremove(conversationCacheKey(chat.type, chat.chatid)),
  }
}

export type Messages = ReturnType<typeof useMessages>

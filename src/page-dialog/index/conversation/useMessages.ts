import { computed, reactive, toRaw, watch } from 'vue'
import { core } from '@/core'
import { type ConversationCache, clearedMark, conversationCacheKey, keepCopy, playedVoices } from '@/core/conversationCache'
import { readCard } from '@/core/messageCards'
import { useEvent } from '@/platform/events'
import { type ChatMessage, isNotice, kinds, voiceStates } from '@/shared/chat'
import { readEach } from '@/utils/readEach'
import { newConversation } from './newConversation'
import { withCancelled } from './recalling'
import { inOrder, insertMessages, newestId, sameId, storedId } from './rows'
import type { ConversationRecord } from './types'
import { useListScroll } from './useListScroll'
import { useUnsent } from './useUnsent'

/** The newest messages are cached, so that they can be read offline. */
export const MAX_CACHED_ROWS = 200

type RowChange = (rows: ChatMessage[]) => ChatMessage[]

/** The state of the open conversation: its history with the copy of it, and the unsent messages below. */
export function useMessages() {
  const chat: ConversationRecord = reactive(newConversation())
  const unsent = useUnsent(chat)
  /** Everything that the list shows. */
  const shownRows = computed(() => inOrder([...chat.showsUnsentOnly ? [] : toRaw(chat.data.messages), ...unsent.value]))
  const list = useListScroll(chat, shownRows)
  /** For each request for rows that is running, the changes made since it started. */
  const journals = new Set<RowChange[]>()
  /** Readers of own messages whose ids aren't known yet: the event may overtake the reply. */
  const earlyReaders = new Map<number, number>()

  const isOwners = () => chat.owner > 0 && chat.owner === core.userinfo.uid
  const cleared = () => clearedMark(chat.type, chat.chatid).id

  function findRow(isIt: (row: ChatMessage) => boolean): ChatMessage | undefined {
    const row = shownRows.value.find(isIt)
    return row && reactive(row)
  }
  const findMessage = (id: unknown) => findRow(message => sameId(message.id, id))

  /** Adds, removes or replaces rows of the history. Only fields of a row may be changed directly. */
  function changeRows(change: RowChange) {
    journals.forEach(journal => journal.push(change))
    chat.data.messages = change(toRaw(chat.data.messages))
  }

  /** Runs a request for rows. Its reply may be older than what happens meanwhile, which `withChanges` applies to it. */
  async function whileChanging(load: (withChanges: RowChange) => Promise<void>) {
    const journal: RowChange[] = []
    journals.add(journal)
    await load(rows => journal.reduce((changed, change) => change(changed), rows)).finally(() => journals.delete(journal))
  }

  /** The rows for messages from the server. */
  function rowsOf(messages: ChatMessage[]): ChatMessage[] {
    const played = playedVoices(chat.type, chat.chatid)
    return readEach(messages, message => message.highmode === kinds.voice && played.includes(storedId(message))
      ? { ...message, special: { ...message.special, value: voiceStates.played } }
      : readCard(message))
  }

  /** Adds new messages. Those from before the loaded rows, which a socket may deliver late, come with their page. */
  function addMessages(messages: ChatMessage[]) {
    if (!isOwners())
      return
    const first = Math.max(chat.data.firstid, cleared() + 1)
    const added = rowsOf(messages.filter(message => storedId(message) >= first))
    changeRows(rows => insertMessages(rows, added))
    chat.data.lastid = Math.max(chat.data.lastid, newestId(added))
    void list.GotoLastmsg()
    DialogCache()
  }

  useEvent('ChatMessageStored', ({ key, message }) => {
    if (key === chat.key)
      addMessages([{ ...message, isread: Math.max(message.isread, earlyReaders.get(storedId(message)) ?? 0) }])
  })

  useEvent('ChatMessageCancelled', ({ key, id, mode }) => {
    if (key !== chat.key)
      return
    changeRows(rows => withCancelled(rows, id, mode))
    DialogCache()
  })

  /** The member has answered an operator's invitation. */
  function onOperatorInviteUpdated({ id, message, special }: Pick<ChatMessage, 'id' | 'message' | 'special'>) {
    changeRows(rows => rows.map(row => sameId(row.id, id) ? readCard({ ...row, message, special }) : row))
    DialogCache()
  }

  /** Updates the read marks. In a private chat all earlier messages then count as read, too. */
  function countReader(mid: ChatMessage['id']) {
    const id = storedId({ id: mid })
    const row = findMessage(mid)
    if (!row)
      earlyReaders.set(id, (earlyReaders.get(id) ?? 0) + 1)
    if (chat.type === 'group') {
      if (row)
        row.isread += 1
      return
    }
    for (const message of chat.data.messages) {
      if (!message.isread && storedId(message) <= id)
        message.isread = 1
    }
  }

  const pictures = () => shownRows.value.filter(({ highmode }) => highmode === kinds.image)
  /** The message of a picture in the picture viewer. */
  const midOfImage = (address: string) => pictures().findLast(({ message }) => message === address)?.id

  // Changes the array in place: a new one would render every row again.
  watch(() => pictures().map(row => reactive(row).message), (addresses) => {
    chat.chatimages.splice(0, chat.chatimages.length, ...new Set(addresses))
  })

  /** Caches the newest rows, but not those of notices or of a member who has signed out. */
  function DialogCache() {
    if (isNotice(chat) || !isOwners())
      return
    const { messages, title, lastid, firstid } = toRaw(chat.data)
    const message = toRaw(messages).slice(-MAX_CACHED_ROWS)
    const first = message.find(storedId)
    keepCopy(chat.type, chat.chatid, {
      lastid,
      firstid: first && message.length < messages.length ? storedId(first) : firstid,
      message,
      title,
      hasRemain: chat.chatHasRemain,
      postApi: { ...chat.postApi },
    })
  }

  return {
    chat,
    shownRows,
    ...list,
    /** The member who opened the page is still signed in. */
    isOwners,
    /** The id up to which the member has cleared the conversation. */
    cleared,
    findRow,
    findMessage,
    changeRows,
    whileChanging,
    rowsOf,
    addMessages,
    onOperatorInviteUpdated,
    countReader,
    midOfImage,
    /** Has to be called after a change that should be cached. */
    DialogCache,
    /** Synchronous, so that the first render already shows the cached messages. */
    readCache: () => isNotice(chat) ? null : core.cachereadsync<ConversationCache>(conversationCacheKey(chat.type, chat.chatid)),
  }
}

export type Messages = ReturnType<typeof useMessages>

import { reactive, watchEffect } from 'vue'
import { usePage } from '@/platform/pages'
import { newConversation } from './record'
import { hasTimeAbove } from './rows'
import type { ConversationRecord } from './types'
import { useComposer } from './useComposer'
import { useConversationCache } from './useConversationCache'
import { useDraft } from './useDraft'
import { useListScroll } from './useListScroll'
import { useLiveEvents } from './useLiveEvents'
import { useLoading } from './useLoading'
import { useLocating } from './useLocating'
import { useOpening } from './useOpening'
import { useReadReceipts } from './useReadReceipts'
import { useSending } from './useSending'

/** What the page of one conversation shows and does. Every concern works on the one record and joins it here. */
export function useConversation() {
  const chat: ConversationRecord = reactive(newConversation())
  const { setTitle } = usePage()

  const { DialogCache, readCache, dropCache } = useConversationCache(chat)
  const { readDraft, keepDraft } = useDraft(chat)
  const { doSetReader, countReader } = useReadReceipts(chat)
  const { scroller, onScroll, GotoLastmsg, showMessage, fillScreen } = useListScroll(chat, () => onScrolltoUpper())
  const { locateTargetRedpacket } = useLocating(chat, { showMessage, loadOlder: () => onScrolltoUpper() })
  const { initData, DialogLoad, onScrolltoUpper, addMessages } = useLoading(chat, {
    DialogCache,
    readCache,
    GotoLastmsg,
    doSetReader,
    countReader,
    fillScreen,
    locateTargetRedpacket,
  })
  const { posttemp, postchat, postrow, resend } = useSending(chat, { GotoLastmsg, DialogCache, keepDraft })
  const { editor, write, onEditorReady, InputInput, InputBule, postchatbybtn, doAtUser } = useComposer(chat, { postchat, GetnewChat: mid => GetnewChat(mid) })
  const { typingTitle, GetnewChat } = useLiveEvents(chat, { addMessages, DialogLoad, DialogCache, dropCache, doSetReader, countReader, doAtUser })

  useOpening(chat, () => {
    if (!chat.postdata.message)
      write(readDraft())
    initData()
  })
  watchEffect(() => setTitle(typingTitle.value || chat.data.title))

  function getChatimage(address: string) {
    if (!chat.chatimages.includes(address))
      chat.chatimages.push(address)
  }

  return {
    chat,
    getChatimage,
    /** Whether the time stands above the row at this position. */
    checkShowTime: (index: number) => hasTimeAbove(chat.data.messages, index),
    /** Call it after a change of rows that should outlive the page. */
    DialogCache,

    scroller,
    onScroll,
    GotoLastmsg,
    /** Loads the conversation again, also for the member's "try again". */
    reload: DialogLoad,
    GetnewChat,

    /** the editor's handle, once it is there */
    editor,
    onEditorReady,
    InputInput,
    InputBule,
    postchatbybtn,
    doAtUser,
    posttemp,
    postchat,
    postrow,
    resend,
  }
}

/** For composables that add a feature to an open conversation. */
export type Conversation = ReturnType<typeof useConversation>

import { reactive, ref } from 'vue'
import type { ChatMessage } from '@/components/msglist/types'
import type { ChatEditor, EditorContents } from '../screen/editor'
import type { ConversationRecord } from './types'
import { newConversation } from './record'

/** What the page of one conversation shows and does. */
export function useConversation() {
  const chat: ConversationRecord = reactive(newConversation())

  /**
   * The scrolling list. It is a reversed column (`flex-direction: column-reverse; overflow-anchor: none`) with one
   * child that holds the rows in their order: so it opens at the newest message and older ones push nothing away.
   */
  const scroller = ref<HTMLElement | null>(null)

  return {
    chat,
    scroller,
    /** Every scroll event of the list. It also asks for older messages near the top. */
    onScroll: () => {},
    /** Shows the newest message; a member who reads history is only moved by `force`. */
    GotoLastmsg: (_force = false) => {},
    /** Whether the time stands above the row at this position. */
    checkShowTime: (_index: number): boolean => false,
    /** The member's "try again" when the conversation didn't load (`chat.loadFailed`). */
    reload: async () => {},

    onEditorReady: (_editor: ChatEditor) => {},
    InputInput: (_contents: EditorContents) => {},
    /** The editor lost the focus. */
    InputBule: () => {},
    /** Sends what stands in the editor and keeps the keyboard; with 0, from the faces panel, there is none to keep. */
    postchatbybtn: (_source: 0 | 1 = 1) => {},
    /** Sends a failed message once more. */
    resend: (_id: ChatMessage['id']) => {},
    /** Writes "@name" into the editor (groups only). */
    doAtUser: (_member: { uid: number, nickname: string }) => {},

    getChatimage: (_address: string) => {},
  }
}

/** For composables that add a feature to an open conversation. */
export type Conversation = ReturnType<typeof useConversation>

import { ref, shallowRef } from 'vue'
import type { DialogRow, HomeRecord, ListHome } from './types'

/**
 * The conversation list of the home page: call it once in the page's setup. It follows the socket, the chat
 * pages and the page's own show and hide by itself, and starts from nothing when another member signs in.
 * Hand the result to `<ConversationList :conversations="…">`.
 */
export function useConversationList<T extends HomeRecord>(_home: ListHome<T>) {
  const rows = shallowRef<DialogRow[]>([])
  const loading = ref(false)
  const failed = ref(false)

  return {
    rows,
    loading,
    /** the last fetch failed */
    failed,
    /**
     * Shows what the phone kept of this member, at once. Returns the main data that was kept with it, for the
     * page to show until the server's arrives. To be called when the page loads and after a sign-in.
     */
    restore: (): T | undefined => undefined,
    /** After the main data has arrived: stores it and asks for the rows. False when a fetch is under way. */
    fetch: async (_force = false): Promise<boolean> => false,
    /** Pull to refresh: the rows, or the main data when it is still missing. */
    refresh: async (): Promise<void> => {},
    /** Scrolls to the next conversation with unread messages, for a double tap on the tab. */
    jumpToUnread: () => {},
    /** Back to the top, for a fresh visit of the tab. */
    scrollToTop: () => {},
    /** Sends the unread total and the request counts to the tab bar and the app's icon. */
    syncBadges: () => {},
  }
}

export type Conversations = ReturnType<typeof useConversationList>

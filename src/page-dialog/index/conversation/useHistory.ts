import { nextTick, watch } from 'vue'
import type { ChatMessage } from '@/shared/chat'
import { loadMessagePage } from '@/utils/chat/storedMessages'
import { isOffline } from '@/utils/connection'
import { pause } from '@/utils/pause'
import { insertMessages, newestId, storedId, withoutCleared } from './rows'
import { type Messages, MAX_CACHED_ROWS } from './useMessages'
import { reportRead } from './useReadReceipts'

/** milliseconds */
const RETRY_DELAY = 2000

/** Loads older messages page by page, before the member has scrolled to the top. */
export function useHistory({ chat, isOwners, cleared, changeRows, whileChanging, rowsOf, DialogCache, scroller, followScroll, isNearStart }: Messages) {
  let olderPage: Promise<void> | undefined

  /** Loads the next older page. Calls during a request share its promise. */
  function onScrolltoUpper(): Promise<void> {
    olderPage ??= whileChanging(loadOlderPage).finally(() => { olderPage = undefined })
    return olderPage
  }

  async function loadOlderPage(withChanges: (rows: ChatMessage[]) => ChatMessage[]) {
    const { chatid: cid, type, data: { firstid } } = chat
    if (!firstid || !isOwners())
      return
    chat.loadingHistory = true
    try {
      const page = withoutCleared(await loadMessagePage({ type, cid }, firstid, isOffline()), cleared())
      // The conversation may have been reloaded meanwhile.
      if (!isOwners() || chat.data.firstid !== firstid)
        return
      chat.data.firstid = page.firstid
      const older = withChanges(rowsOf(page.messages)).filter(row => storedId(row) && storedId(row) < firstid)
      const [oldest] = older
      if (!oldest)
        return
      const isCached = chat.data.messages.length < MAX_CACHED_ROWS
      changeRows(rows => insertMessages(rows, older))
      reportRead(chat, newestId(older), storedId(oldest)).catch(() => {})
      if (isCached)
        DialogCache()
    }
    catch {
      // Every scroll event would start the next attempt.
      await pause(RETRY_DELAY)
    }
    finally {
      chat.loadingHistory = false
    }
  }

  function onScroll() {
    followScroll()
    if (isNearStart())
      void onScrolltoUpper()
  }

  // A list that is too short to scroll never fires the scroll event.
  watch(() => chat.inited && chat.data.messages, async () => {
    await nextTick()
    if (scroller.value?.clientHeight && isNearStart())
      void onScrolltoUpper()
  })

  return { onScroll, onScrolltoUpper }
}

export type History = ReturnType<typeof useHistory>

import { nextTick, watch } from 'vue'
import { core } from '@/core'
import { readCard } from '@/core/messageCards'
import { isOffline } from '@/utils/connection'
import { pause } from '@/utils/pause'
import type { HistoryPage } from './conversation.dto'
import { withoutCleared } from './loadedRows'
import { receiveMessages } from './rows'
import { type Messages, MAX_CACHED_ROWS } from './useMessages'

/** milliseconds */
const RETRY_DELAY = 2000

/** Loads older messages page by page, before the member has scrolled to the top. */
export function useHistory({ chat, isOwners, changeRows, DialogCache, scroller, followScroll, isNearStart }: Messages) {
  let olderPage: Promise<void> | undefined

  /** Loads the next older page. Calls during a request share its promise. */
  function onScrolltoUpper(): Promise<void> {
    olderPage ??= loadOlderPage().finally(() => { olderPage = undefined })
    return olderPage
  }

  async function loadOlderPage() {
    const { chatid: cid, type: dialogtype, data: { firstid } } = chat
    if (!firstid || !isOwners())
      return
    chat.loadingHistory = true
    try {
      const reply = await core.get<HistoryPage>('dialog', { cid, dialogtype, getchat: 'yes', firstid }, { quiet: isOffline() })
      // The conversation may have been reloaded meanwhile.
      if (!isOwners() || chat.data.firstid !== firstid || 'message' in reply)
        return
      const page = withoutCleared({ ...reply, firstid: reply.count ? reply.firstid : 0 }, chat.cleared)
      chat.data.firstid = page.firstid
      if (!page.messages.length)
        return
      const isCached = chat.data.messages.length < MAX_CACHED_ROWS
      changeRows(rows => receiveMessages(rows, page.messages.map(readCard), chat.owner))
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

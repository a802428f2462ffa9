import { nextTick, watch } from 'vue'
import { core } from '@/core'
import { isCutOff } from '@/utils/connection'
import { readCard } from '@/core/messageCards'
import { pause } from '@/utils/pause'
import type { HistoryPage } from './conversation.dto'
import { sinceClearing } from './loadedRows'
import { receiveMessages } from './rows'
import { type Messages, rowsKept } from './useMessages'

const retryPause = 2000

/** Older messages, a page at a time, before the member reaches their end. */
export function useHistory({ chat, isOwners, changeRows, DialogCache, scroller, followScroll, isNearStart }: Messages) {
  let olderPage: Promise<void> | undefined

  /** The page above the ones that are shown; whoever asks meanwhile waits for the same one. */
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
      const reply = await core.get<HistoryPage>('dialog', { cid, dialogtype, getchat: 'yes', firstid }, { quiet: isCutOff() })
      // Another load may have begun a list of its own.
      if (!isOwners() || chat.data.firstid !== firstid || 'message' in reply)
        return
      const page = sinceClearing({ ...reply, firstid: reply.count ? reply.firstid : 0 }, chat.cleared)
      chat.data.firstid = page.firstid
      if (!page.messages.length)
        return
      const isKept = chat.data.messages.length < rowsKept
      changeRows(rows => receiveMessages(rows, page.messages.map(readCard), chat.owner))
      if (isKept)
        DialogCache()
    }
    catch {
      // The member has been told; scrolling on asks again, but not at every pixel.
      await pause(retryPause)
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

  // A list that can't be scrolled would never ask for its older messages.
  watch(() => chat.inited && chat.data.messages, async () => {
    await nextTick()
    if (scroller.value?.clientHeight && isNearStart())
      void onScrolltoUpper()
  })

  return { onScroll, onScrolltoUpper }
}

export type History = ReturnType<typeof useHistory>

import { watch } from 'vue'
import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { useEvent } from '@/platform/events'
import { isAboutConversation } from './liveEvent'
import type { ConversationRecord } from './types'
import type { Messages } from './useMessages'

/** Tells the server that the messages of a range are read. */
export function reportRead({ chatid, type, postApi }: ConversationRecord, lastmid: number, firstmid: number) {
  return core.get<unknown>(postApi.readMsg, { cid: chatid, dialogtype: type, lastmid, firstmid }, { quiet: true })
}

/**
 * Sends and receives read receipts. A message counts as read when it is visible, not when it arrives while the member
 * reads older ones, while another page covers the conversation or while the app is in the background.
 */
export function useReadReceipts({ chat, countReader, DialogCache }: Messages) {
  /** the newest id that the server was told */
  let reported = 0

  watch(() => chat.isCurrent && chat.inDialog && !chat.viewHistory ? chat.data.lastid : 0, (lastmid) => {
    if (lastmid <= reported)
      return
    const before = reported
    chat.readid = reported = lastmid
    emitInTabs('DialogRead', { type: chat.type, cid: chat.chatid, lastmid })
    reportRead(chat, lastmid, before || chat.data.firstid)
      .catch(() => { reported = Math.min(reported, before) })
  }, { flush: 'sync' })

  useEvent('SRsetread', (event) => {
    if (!isAboutConversation(chat, event))
      return
    countReader(event.mid ?? 0)
    DialogCache()
  })
}

import { watch } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { isAboutConversation } from './liveEvent'
import type { Messages } from './useMessages'

/**
 * Sends and receives read receipts. A message counts as read when it is visible, not when it arrives while the member
 * reads older ones, while another page covers the conversation or while the app is in the background.
 */
export function useReadReceipts({ chat, countReader, DialogCache }: Messages) {
  watch(() => chat.inited && chat.inDialog && !chat.viewHistory ? chat.data.lastid : 0, (lastid) => {
    if (lastid <= chat.readid)
      return
    const firstmid = chat.readid || chat.data.firstid
    chat.readid = lastid
    sendReadReceipt(lastid, firstmid)
  }, { flush: 'sync' })

  function sendReadReceipt(lastmid: number, firstmid: number) {
    const { chatid, type, postApi } = chat
    core.get(postApi.readMsg, { cid: chatid, dialogtype: type, lastmid, firstmid }, { quiet: true }).catch(() => {})
  }

  useEvent('SRsetread', (event) => {
    if (!isAboutConversation(chat, event))
      return
    countReader(event.mid ?? 0)
    DialogCache()
  })
}

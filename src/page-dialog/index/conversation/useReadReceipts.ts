import { watch } from 'vue'
import { core } from '@/core'
import { useEvent } from '@/platform/events'
import { isHere } from './liveEvent'
import type { Messages } from './useMessages'

/**
 * Who has read what: told to the server, and heard from it. A message is read when the member has it before
 * their eyes, not when it arrives below older ones, under another page or while the app sleeps.
 */
export function useReadReceipts({ chat, countReader, DialogCache }: Messages) {
  watch(() => chat.inited && chat.inDialog && !chat.viewHistory ? chat.data.lastid : 0, (lastid) => {
    if (lastid <= chat.readid)
      return
    const firstmid = chat.readid || chat.data.firstid
    chat.readid = lastid
    tellRead(lastid, firstmid)
  }, { flush: 'sync' })

  function tellRead(lastmid: number, firstmid: number) {
    const { chatid, type, postApi } = chat
    core.get(postApi.readMsg, { cid: chatid, dialogtype: type, lastmid, firstmid }, { quiet: true }).catch(() => {})
  }

  useEvent('SRsetread', (event) => {
    if (!isHere(chat, event))
      return
    countReader(event.mid ?? 0)
    DialogCache()
  })
}

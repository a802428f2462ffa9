import { watch } from 'vue'
import { core } from '@/core'
import { messageOf } from '@/utils/chat/messageOf'
import { findRedpacket, insertMessages, sameId, storedId } from './rows'
import type { History } from './useHistory'
import type { Messages } from './useMessages'

/** milliseconds */
const HIGHLIGHT_TIME = 1300
/** A message that is older than these pages is shown without the messages between. */
const MAX_LOADED_PAGES = 20

/** Scrolls to one message: the target in the page's query, given by id or red packet, or a quoted message. */
export function useLocating({ chat, findMessage, changeRows, showMessage, onScrolltoUpper }: Messages & History) {
  async function locateTargetRedpacket() {
    const { locateRedpacketMid: mid, locateRedpacketRid: rid } = chat
    if (mid <= 0 && rid <= 0)
      return
    const target = mid > 0 ? mid : storedId(findRedpacket(chat.data.messages, rid) ?? { id: 0 })
    if (!target || !await locateMessage(target))
      openRedpacket(rid)
  }

  /** Scrolls to a message and highlights it briefly. False when the message doesn't exist any more. */
  async function locateMessage(mid: number): Promise<boolean> {
    if (!(findMessage(mid) || await fetchMessage(mid)))
      return false
    await showMessage(mid)
    chat.highlightMid = mid
    setTimeout(() => {
      if (chat.highlightMid === mid)
        chat.highlightMid = 0
    }, HIGHLIGHT_TIME)
    return true
  }

  async function showQuoted(mid: number) {
    if (!await locateMessage(mid))
      core.toast('找不到该消息')
  }

  async function fetchMessage(mid: number): Promise<boolean> {
    const { chatid, type } = chat
    const reply = await core.get<{ id?: number }>('dialog/getnewchat', { dialogtype: type, mid, cid: chatid }, { quiet: true }).catch(() => undefined)
    const message = messageOf(reply?.id ? { message: reply } : reply)
    if (!message || !sameId(message.id, mid))
      return false
    // A reload would drop the older pages otherwise.
    chat.viewHistory = true
    await loadBackTo(mid)
    changeRows(rows => insertMessages(rows, [message]))
    return true
  }

  async function loadBackTo(mid: number) {
    for (let page = 0; page < MAX_LOADED_PAGES; page++) {
      const { firstid } = chat.data
      if (firstid <= mid)
        return
      await onScrolltoUpper()
      if (chat.data.firstid === firstid)
        return
    }
  }

  function openRedpacket(rid: number) {
    if (rid > 0)
      core.navito('redpacket/detail', { id: rid })
  }

  watch(() => chat.inited, locateTargetRedpacket, { once: true })

  return { showQuoted }
}

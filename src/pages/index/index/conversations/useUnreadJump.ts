import { shallowRef, type ShallowRef } from 'vue'
import { showToast } from '@/platform/ui'
import { type DialogRow, conversationKey } from '@/shared/chat'

const isUnread = (row: DialogRow) => row.noread > 0

/** Jumps to the next conversation with unread messages, and after the last one to the first again. */
export function useUnreadJump(rows: ShallowRef<DialogRow[]>) {
  /** The row to scroll to. Each jump sets a new object, so that watchers run. */
  const target = shallowRef({ key: '' })

  function jumpToUnread() {
    const last = rows.value.findIndex(row => conversationKey(row) === target.value.key)
    const next = rows.value.slice(last + 1).find(isUnread) ?? rows.value.find(isUnread)
    if (next)
      target.value = { key: conversationKey(next) }
    else
      showToast({ text: '暂无未读会话', icon: 'none', duration: 1600 })
  }

  return { target, jumpToUnread }
}

import { shallowRef, type ShallowRef } from 'vue'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { showToast } from '@/platform/ui'

const isUnread = (row: DialogRow) => row.noread > 0

/** Goes through the conversations with unread messages, one a call, and round again. */
export function useUnreadJump(rows: ShallowRef<DialogRow[]>) {
  /** The row that the list should scroll to; a new record each time. */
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

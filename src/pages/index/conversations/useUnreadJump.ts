import { shallowRef, type ShallowRef } from 'vue'
import { positiveInteger } from '@/core/positiveInteger'
import { showToast } from '@/platform/ui'
import { rowKey, type DialogRow } from './types'

/** Goes through the conversations with unread messages, one a call, and round again. */
export function useUnreadJump(rows: ShallowRef<DialogRow[]>) {
  /** The row that the list should scroll to; a new record each time. */
  const target = shallowRef({ key: '' })

  function jumpToUnread() {
    const unread = rows.value.filter(row => positiveInteger(row.noread) > 0)
    if (!unread.length) {
      showToast({ text: '暂无未读会话', icon: 'none', duration: 1600 })
      return
    }
    const after = rows.value.slice(rows.value.findIndex(row => rowKey(row) === target.value.key) + 1)
    const next = unread.find(row => after.includes(row)) ?? unread[0]!
    target.value = { key: rowKey(next) }
  }

  return { target, jumpToUnread }
}

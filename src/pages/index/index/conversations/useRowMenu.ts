import { computed, ref, shallowReactive, watch } from 'vue'
import { core } from '@/core'
import { dropConversation } from '@/core/conversationCache'
import { isPinned, pendingConversationContext, removePendingConversationByKey } from '@/core/pendingConversations'
import { siteText } from '@/core/siteTexts'
import { emit } from '@/platform/events'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import { toggle } from '@/utils/requests/toggle'
import type { DialogsReply } from './conversations.dto'
import { leaveGroup } from './leaveGroup'
import { findRow } from './rows'
import type { Rows } from './useRows'

/**
 * The menu for a long-pressed row. It stores the key of the conversation, because rows move, and closes when the
 * conversation is removed.
 */
export function useRowMenu(list: Rows, isListed: (key: string) => boolean, refresh: () => unknown) {
  const key = ref('')
  const row = computed(() => key.value ? list.find(key.value) : undefined)
  /** keys of the conversations with a running change */
  const busy = shallowReactive(new Set<string>())

  const open = (pressed: string) => { key.value = pressed }
  const close = () => { key.value = '' }
  // Otherwise the menu would open again when the conversation returns.
  watch(row, now => now || close(), { flush: 'sync' })

  /** Allows one change of a conversation at a time, and marks its row as busy meanwhile. */
  function exclusive(change: (row: DialogRow) => Promise<void>) {
    return async (row: DialogRow) => {
      const changed = conversationKey(row)
      if (busy.has(changed))
        return
      busy.add(changed)
      try {
        await change(row)
      }
      finally {
        busy.delete(changed)
      }
    }
  }

  function closeFor(row: DialogRow) {
    if (key.value === conversationKey(row))
      close()
  }

  async function loadPinned(key: string) {
    const { dialogs = [] } = await core.get<DialogsReply>('appmaindialogs', { refresh: 1, force: 1 }, { quiet: true })
    const stored = findRow(dialogs, key)
    return stored && isPinned(stored)
  }

  const togglePin = exclusive(async (row) => {
    const { cid, type } = row
    const key = conversationKey(row)
    const isOn = isPinned(row)
    try {
      const reply = await toggle('dialog/settop', { dosettop: 'true', cid, type }, { method: 'post', isOn, load: () => loadPinned(key) })
      if (reply && !core.isSuccess(reply)) {
        core.report(reply)
        return
      }
      list.change(() => list.update(key, { istop: isOn ? 0 : 1 }))
      closeFor(row)
    }
    finally {
      refresh()
    }
  })

  async function removeRow({ cid, type }: DialogRow) {
    close()
    if (!await core.confirm(siteText('text_dialog_delete'), siteText('text_confirm_delete')))
      return
    const reply = await changeOrReload(core.get<unknown>('dialog/rmdialog', { cid, dialogtype: type }), refresh)
    const gone = conversationKey({ cid, type })
    // Of a conversation that the server hasn't got, only this phone's unsent messages are left to delete.
    if (!core.isSuccess(reply) && isListed(gone)) {
      core.report(reply)
      return
    }
    removePendingConversationByKey(pendingConversationContext(), gone)
    list.change(() => list.remove(gone))
    dropConversation(type, cid)
  }

  const remove = exclusive(removeRow)

  const leave = exclusive(async (row) => {
    const { cid, type, title } = row
    close()
    const isOut = await changeOrReload(leaveGroup(cid, title), refresh)
    // The group may be gone, or the member removed from it.
    if (isOut === false && !isListed(conversationKey(row)))
      await removeRow(row)
    if (!isOut)
      return
    dropConversation(type, cid)
    // The list also handles this event.
    emit('SRrmdialog', { type: 'rmdialog', ctypeid: conversationKey({ cid, type }) })
  })

  return { row, busy, open, close, togglePin, remove, leave }
}

export type RowMenu = ReturnType<typeof useRowMenu>

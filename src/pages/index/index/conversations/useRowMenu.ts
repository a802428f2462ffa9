import { computed, ref, shallowReactive, watch } from 'vue'
import { core } from '@/core'
import { type DialogRow, conversationKey } from '@/shared/chat'
import { conversationCacheKey } from '@/core/conversationCache'
import { isPinned, pendingConversationContext, removePendingConversationByKey } from '@/core/pendingConversations'
import { siteText } from '@/core/siteTexts'
import { emit } from '@/platform/events'
import { leaveGroup } from './leaveGroup'
import type { Rows } from './useRows'

/** The menu of a held row. It remembers the conversation, wherever that moves, and closes when it is gone. */
export function useRowMenu(list: Rows, refresh: () => unknown) {
  const key = ref('')
  const row = computed(() => key.value ? list.find(key.value) : undefined)
  /** The conversations that wait for the server, by their keys. */
  const busy = shallowReactive(new Set<string>())

  const open = (held: string) => { key.value = held }
  const close = () => { key.value = '' }
  // A conversation that comes back doesn't bring its menu with it.
  watch(row, now => now || close(), { flush: 'sync' })

  /** One change of a conversation at a time; its row shows that something is under way. */
  function alone(change: (held: DialogRow) => Promise<void>) {
    return async (held: DialogRow) => {
      const changed = conversationKey(held)
      if (busy.has(changed))
        return
      busy.add(changed)
      try {
        await change(held)
      }
      finally {
        busy.delete(changed)
      }
    }
  }

  /** A refusal is told and leaves the menu open. */
  async function submit(route: string, data: Record<string, unknown>): Promise<boolean> {
    const reply = await core.post(route, data)
    const isDone = core.isSuccess(reply)
    if (!isDone)
      core.report(reply)
    return isDone
  }

  function closeFor(held: DialogRow) {
    if (key.value === conversationKey(held))
      close()
  }

  const togglePin = alone(async (held) => {
    const { cid, type } = held
    try {
      if (!await submit('dialog/settop', { dosettop: 'true', cid, type }))
        return
      list.change(() => list.update(conversationKey(held), { istop: isPinned(held) ? 0 : 1 }))
      closeFor(held)
    }
    finally {
      // The server turns the pin over: after a lost answer it may stand the other way.
      refresh()
    }
  })

  const remove = alone(async ({ cid, type }) => {
    close()
    if (!await core.confirm(siteText('text_dialog_delete'), siteText('text_confirm_delete')))
      return
    const reply = await core.get('dialog/rmdialog', { cid, dialogtype: type })
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    const gone = conversationKey({ cid, type })
    removePendingConversationByKey(pendingConversationContext(), gone)
    list.change(() => list.remove(gone))
    core.cacheremove(conversationCacheKey(type, cid))
  })

  const leave = alone(async ({ cid, type }) => {
    close()
    if (!await leaveGroup(cid))
      return
    core.cacheremove(conversationCacheKey(type, cid))
    // Also heard by the list itself.
    emit('SRrmdialog', { type: 'rmdialog', ctypeid: conversationKey({ cid, type }) })
  })

  return { row, busy, open, close, togglePin, remove, leave }
}

export type RowMenu = ReturnType<typeof useRowMenu>

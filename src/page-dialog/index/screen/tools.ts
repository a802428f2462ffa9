import { computed, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { ConversationRecord } from '../conversation/types'

/** One entry of the grid below the composer, as the server lists it. */
export interface ToolRow {
  name: string
  /** a page, or an action of this page such as "choose/image" */
  url: string
  /** an icon's class */
  icon?: string
  /** a picture in place of the icon */
  image?: string
  /** classes of the icon's box */
  extra?: string
  /** the kind of conversation that it is for, 0 for every kind */
  dialog?: number
}

/** What a tool starts in the conversation itself, by the row's address. */
export type ToolActions = Record<string, () => unknown>

const pageSize = 8

/** Rows for this kind of conversation, a swipe page at a time. Those for actions that the app lacks are left out. */
export function toolPages(rows: ToolRow[], dialogId: number, actions: ToolActions = {}): ToolRow[][] {
  const usable = rows.filter(({ dialog, url }) =>
    (!dialog || Number(dialog) === dialogId) && (!url.startsWith('choose/') || url in actions))
  return Array.from({ length: Math.ceil(usable.length / pageSize) }, (_, page) => usable.slice(page * pageSize, (page + 1) * pageSize))
}

export function useTools(chat: ConversationRecord, actions: ToolActions = {}) {
  const rows = shallowRef<ToolRow[]>([])
  const pages = computed(() => toolPages(rows.value, chat.dialogId, actions))

  async function load() {
    const navigation = await core.cachecloud<{ dialog?: ToolRow[] }>('navigation')
    rows.value = navigation?.dialog ?? []
  }

  watch(() => chat.inited, load, { once: true })

  function toolTap(url: string) {
    const action = actions[url]
    if (action)
      action()
    else
      core.navito(url, { cid: chat.chatid, type: chat.type, fp: 'dialog' })
  }

  return { pages, toolTap }
}

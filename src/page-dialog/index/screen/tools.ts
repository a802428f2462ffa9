import { computed, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { PageQuery } from '@/core/navigation'
import { knownClasses, knownIcon } from '@/theme/namedClasses'
import type { ConversationRecord } from '../conversation/types'
import type { Conversation } from '../conversation/useConversation'
import { chooseImage } from '../media/sendPictures'
import { doChooseLocation } from '../media/sendPlace'
import { chooseVideo } from '../media/sendVideo'
import type { ToolRow } from './chatScreen.dto'

/** Tools that run in the conversation instead of opening a page, by the row's `url`. */
const toolActions: Record<string, (conversation: Conversation) => unknown> = {
  'choose/image': chooseImage,
  'choose/location': doChooseLocation,
  'choose/video': chooseVideo,
}

const TOOLS_PER_PAGE = 8

/** The tools for this type of conversation, grouped by swipe page. Unknown actions are left out. */
export function toolPages(rows: ToolRow[], dialogId: number, actions: Record<string, unknown> = toolActions): ToolRow[][] {
  const usable = rows.filter(({ dialog, url }) =>
    (!dialog || dialog === dialogId) && (!url.startsWith('choose/') || url in actions))
  return Array.from({ length: Math.ceil(usable.length / TOOLS_PER_PAGE) }, (_, page) => usable.slice(page * TOOLS_PER_PAGE, (page + 1) * TOOLS_PER_PAGE))
}

/** The swipe pages of the tool panel. */
export function useTools(chat: ConversationRecord) {
  const rows = shallowRef<ToolRow[]>([])
  const pages = computed(() => toolPages(rows.value, chat.dialogId))

  async function load() {
    const navigation = await core.cachecloud<{ dialog?: ToolRow[] }>('navigation')
    rows.value = (navigation?.dialog ?? []).map(row => ({ ...row, icon: knownIcon(row.icon), extra: knownClasses(row.extra) }))
  }

  // Doesn't wait for the conversation: the tools are cached, so that pictures can be sent offline.
  watch(() => chat.inited, load, { immediate: true })

  return pages
}

export function toolTap(url: string, conversation: Conversation, open: (url: string, query: PageQuery) => unknown = core.navito) {
  const { chatid: cid, type } = conversation.chat
  const action = toolActions[url]
  if (action)
    action(conversation)
  else
    open(url, { cid, type, fp: 'dialog' })
}

import { computed, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { PageQuery } from '@/core/navigation'
import type { ConversationRecord } from '../conversation/types'
import type { Conversation } from '../conversation/useConversation'
import { chooseImage } from '../media/sendPictures'
import { doChooseLocation } from '../media/sendPlace'
import { chooseVideo } from '../media/sendVideo'
import type { ToolRow } from './chatScreen.dto'

/** What a tool starts in the conversation itself, by the row's address. */
const toolActions: Record<string, (conversation: Conversation) => unknown> = {
  'choose/image': chooseImage,
  'choose/location': doChooseLocation,
  'choose/video': chooseVideo,
}

const pageSize = 8

/** Rows for this kind of conversation, a swipe page at a time. Those for actions that the app lacks are left out. */
export function toolPages(rows: ToolRow[], dialogId: number, actions: Record<string, unknown> = toolActions): ToolRow[][] {
  const usable = rows.filter(({ dialog, url }) =>
    (!dialog || dialog === dialogId) && (!url.startsWith('choose/') || url in actions))
  return Array.from({ length: Math.ceil(usable.length / pageSize) }, (_, page) => usable.slice(page * pageSize, (page + 1) * pageSize))
}

/** The pages of the panel. */
export function useTools(chat: ConversationRecord) {
  const rows = shallowRef<ToolRow[]>([])
  const pages = computed(() => toolPages(rows.value, chat.dialogId))

  async function load() {
    const navigation = await core.cachecloud<{ dialog?: ToolRow[] }>('navigation')
    rows.value = navigation?.dialog ?? []
  }

  // At once, since the phone keeps them: a picture can be chosen without a network, too.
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

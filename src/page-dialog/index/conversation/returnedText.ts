import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { draftKey } from '@/core/conversationCache'
import { onUnload } from '@/platform/pages'
import type { ConversationRecord } from './types'

interface Composer {
  chat: ConversationRecord
  setMessage: (html: string) => void
}

/** those of the open pages */
const composers = new Set<Composer>()

/**
 * Gives a text that wasn't sent back to the member who wrote it, before what they have written since. If the page has
 * been closed, the text goes to the page that shows the conversation now, or into the draft.
 */
export function useReturnedText(composer: Composer) {
  const { chat } = composer
  composers.add(composer)
  onUnload(() => composers.delete(composer))

  return function giveBack(html: string, writer: number) {
    if (writer !== core.userinfo.uid)
      return
    const open = composers.has(composer) ? composer : [...composers].findLast(other => other.chat.key === chat.key)
    if (open)
      return open.setMessage(html + open.chat.postdata.message)
    const key = draftKey(chat.type, chat.chatid)
    core.cachesetsync(key, html + core.cachereadsync<string>(key, ''))
    emitInTabs('HaveDraft', { id: chat.key, isDraft: true })
  }
}

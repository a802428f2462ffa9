import { watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { draftKey } from '@/core/conversationCache'
import { emit } from '@/platform/events'
import { onHide, onUnload } from '@/platform/pages'
import type { Conversation } from './useConversation'

/** milliseconds after the last change */
const SAVE_DELAY = 400

/** Saves the unsent text as a draft while the member types, because the app may be closed without any event. */
export function useDraft({ chat, isOwners, setMessage }: Conversation) {
  let closed = false
  let hasDraftMark: boolean | undefined
  const saveLater = useDelay(saveDraft, SAVE_DELAY)
  const key = () => draftKey(chat.type, chat.chatid)

  watch(() => chat.owner, () => {
    if (!chat.postdata.message)
      setMessage(core.cachereadsync<string>(key(), ''))
  }, { flush: 'sync' })

  /** Also updates the draft mark in the conversation list. */
  function saveDraft() {
    saveLater.cancel()
    if (closed || !isOwners())
      return
    const { message } = chat.postdata
    if (message)
      core.cachesetsync(key(), message)
    else
      core.cacheremove(key())
    if (hasDraftMark !== !!message)
      emit('HaveDraft', { id: chat.key, isDraft: hasDraftMark = !!message })
  }

  watch(() => chat.postdata.message, saveLater.restart)
  onHide(saveDraft)
  onUnload(() => {
    saveDraft()
    closed = true
  })
}

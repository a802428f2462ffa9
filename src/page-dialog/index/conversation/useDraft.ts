import { watch } from 'vue'
import { core } from '@/core'
import { draftKey } from '@/core/conversationCache'
import { emit } from '@/platform/events'
import { onHide, onUnload } from '@/platform/pages'
import { useDelay } from '@/composables/useDelay'
import type { Conversation } from './useConversation'

const pause = 400

/** The text that isn't sent yet outlives the page, also when the app is closed without a word. */
export function useDraft({ chat, isOwners, write }: Conversation) {
  let closed = false
  let marked: boolean | undefined
  const storeSoon = useDelay(store, pause)
  const key = () => draftKey(chat.type, chat.chatid)

  watch(() => chat.owner, () => {
    if (!chat.postdata.message)
      write(core.cachereadsync<string>(key(), ''))
  }, { flush: 'sync' })

  /** Also marks the conversation in the list. */
  function store() {
    storeSoon.cancel()
    if (closed || !isOwners())
      return
    const { message } = chat.postdata
    if (message)
      core.cachesetsync(key(), message)
    else
      core.cacheremove(key())
    if (marked !== !!message)
      emit('HaveDraft', { id: chat.key, isDraft: marked = !!message })
  }

  watch(() => chat.postdata.message, storeSoon.restart)
  onHide(store)
  onUnload(() => {
    store()
    closed = true
  })
}

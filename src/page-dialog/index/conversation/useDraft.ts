import { watch } from 'vue'
import { core } from '@/core'
import { draftKey } from '@/core/conversationCache'
import { onHide, onUnload } from '@/platform/pages'
import { emit } from '@/platform/events'
import type { ConversationRecord } from './types'

const pause = 400

/** The text that isn't sent yet outlives the page, also when the app is closed without a word. */
export function useDraft(chat: ConversationRecord) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let closed = false

  const key = () => draftKey(chat.type, chat.chatid)

  const readDraft = () => core.cachereadsync<string>(key(), '')

  function store() {
    clearTimeout(timer)
    const { message } = chat.postdata
    if (closed || !chat.postdata.cid)
      return
    if (message)
      core.cachesetsync(key(), message)
    else
      core.cacheremove(key())
  }

  /** Also marks the conversation in the list. */
  function keepDraft() {
    store()
    if (!closed)
      emit('HaveDraft', { id: chat.key, isDraft: !!chat.postdata.message })
  }

  watch(() => chat.postdata.message, () => {
    clearTimeout(timer)
    timer = setTimeout(store, pause)
  })
  onHide(store)
  onUnload(() => {
    keepDraft()
    closed = true
  })

  return { readDraft, keepDraft }
}

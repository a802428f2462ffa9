import { watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { draftKey } from '@/core/conversationCache'
import { onHide, onUnload } from '@/platform/pages'
import { onAccountChange } from '@/store/accountChange'
import type { PostData } from './conversation.dto'
import type { Mention } from './mentions'
import { trimmed } from './useComposer'
import type { Conversation } from './useConversation'

/** milliseconds after the last change */
const SAVE_DELAY = 400

const nothing = { key: '', message: '' }
/** What a visitor wanted to send. It waits for the sign-in, which replaces the page, and is nobody's after that. */
let visitorsText = nothing
onAccountChange((uid) => {
  if (!uid)
    visitorsText = nothing
})

/** Saves the unsent text as a draft while the member types, because the app may be closed without any event. */
export function useDraft({ chat, isOwners, setMessage, mentions }: Conversation) {
  let closed = false
  /** the text as this page has read or saved it; while it is unchanged, the stored one may be another tab's */
  let saved = ''
  let savedQuote = ''
  const saveLater = useDelay(saveDraft, SAVE_DELAY)
  const key = () => draftKey(chat.type, chat.chatid)
  const mentionsKey = () => draftKey(`mentions_${chat.type}`, chat.chatid)
  const quoteKey = () => draftKey(`quote_${chat.type}`, chat.chatid)

  watch(() => chat.owner, () => {
    const written = visitorsText.key === chat.key ? visitorsText.message : ''
    visitorsText = nothing
    // The member has been writing while the configuration was loading.
    if (chat.postdata.message) {
      saveLater.restart()
      return
    }
    saved = core.cachereadsync<string>(key(), '')
    setMessage(saved || written, core.cachereadsync<Mention[]>(mentionsKey(), []))
    Object.assign(chat.postdata, core.cachereadsync<Partial<PostData>>(quoteKey()))
    savedQuote = chat.postdata.quote
  }, { flush: 'sync' })

  /** Also updates the draft mark in the conversation list. */
  function saveDraft() {
    saveLater.cancel()
    const message = trimmed(chat.postdata.message) && chat.postdata.message
    if (!chat.owner && message)
      visitorsText = { key: chat.key, message }
    const { quote, quotemid } = chat.postdata
    if (closed || !isOwners() || (message === saved && (!message || quote === savedQuote)))
      return
    const stored = core.cachereadsync<string>(key(), '')
    if (message) {
      core.cachesetsync(key(), message)
      if (chat.type === 'group')
        core.cachesetsync(mentionsKey(), mentions())
      if (quote)
        core.cachesetsync(quoteKey(), { quote, quotemid })
      else
        core.cacheremove(quoteKey())
    }
    else if (stored === saved) {
      core.cacheremove(key())
      core.cacheremove(mentionsKey())
      core.cacheremove(quoteKey())
    }
    const isDraft = !!message || (!!stored && stored !== saved)
    saved = message
    savedQuote = quote
    if (isDraft !== !!stored)
      emitInTabs('HaveDraft', { id: chat.key, isDraft })
  }

  // A sent text must not come back as a draft if the app is closed or opened in another tab right afterwards.
  watch(() => chat.postdata.message, message => message ? saveLater.restart() : saveDraft())
  watch(() => chat.postdata.quote, saveLater.restart)
  onHide(saveDraft)
  onUnload(() => {
    saveDraft()
    closed = true
  })
}

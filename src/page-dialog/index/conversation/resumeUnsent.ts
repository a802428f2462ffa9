import { core } from '@/core'
import { runInOneTab } from '@/core/browserTabs'
import { type ConversationCache, conversationCacheKey, unsentConversations } from '@/core/conversationCache'
import { emit } from '@/platform/events'
import { resumeMessage } from './mediaOutbox'
import { newConversation } from './newConversation'
import { lockName, unfinishedMessages } from './outbox'

/** Sends what an earlier run of the app left unsent, without waiting until the member opens the conversations. */
export async function resumeUnsent(): Promise<void> {
  const { uid } = core.userinfo
  await Promise.all(unsentConversations().map(async ({ type, cid, cache }) => {
    const key = conversationCacheKey(type, cid)
    const place = { type, cid, title: cache.title, avatar: '' }
    const routes = { ...newConversation().postApi, ...typeof cache.postApi === 'object' && cache.postApi }
    const unsent = unfinishedMessages(cache.message)
    await Promise.all(unsent.map(({ id }) => runInOneTab(lockName({ id }), async () => {
      // Another tab, or the page of the conversation, may have sent the message meanwhile.
      const current = core.cachereadsync<ConversationCache>(key)?.message.filter(row => row.id === id) ?? []
      const [row] = unfinishedMessages(current)
      if (row && uid === core.userinfo.uid)
        await resumeMessage({ uid, place, row, route: routes[row.unsent.route] })
    })))
    // Sending marks the conversation as read in the list, although the member hasn't opened it.
    if (unsent.length)
      emit('DialogListNeedRefresh', { type, cid })
  }))
}

/*
 * Keeps the stored messages of the private chat at hand for the card and lets the viewer clear
 * them after a confirmation.
 */
import { shallowRef } from 'vue'
import { core } from '@/core'
import { type ConversationCache, clearConversation, conversationCacheKey } from '@/core/conversationCache'
import { onShow } from '@/platform/pages'
import type { ChatMessage } from '@/shared/chat'

/** The private chat with the member on the card, as stored on this phone. */
export function useLocalChat(uid: () => number) {
  const messages = shallowRef<ChatMessage[]>([])

  // `uid` is a function because the member may change after setup; each show reads the current
  // one. A chat without a stored copy gives an empty list.
  onShow(async () => {
    messages.value = (await core.cacheread<ConversationCache>(conversationCacheKey('normal', uid())))?.message ?? []
  })

  async function clearHistory() {
    if (!await core.confirm('确定要清空该会话的聊天记录吗？', '清空聊天记录'))
      return
    await clearConversation('normal', uid())
    messages.value = []
    core.toast('已清空', undefined, 'success')
  }

  return { messages, clearHistory }
}

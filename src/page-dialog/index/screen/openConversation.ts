import { inject, provide, type InjectionKey } from 'vue'
import { useConversation, type Conversation } from '../conversation/useConversation'

const key: InjectionKey<Conversation> = Symbol('conversation')

/** Starts the page's conversation; the parts of the screen share it. */
export function openConversation(): Conversation {
  const conversation = useConversation()
  provide(key, conversation)
  return conversation
}

export function useOpenConversation(): Conversation {
  const conversation = inject(key)
  if (!conversation)
    throw new Error('This part of the screen stands outside a conversation')
  return conversation
}

/*
 * Shares one conversation between the page and its components with Vue's provide and inject. The
 * page has to call `openConversation` in its setup, because the components below look the object
 * up during theirs.
 */
import { inject, provide, type InjectionKey } from 'vue'
import { useConversation, type Conversation } from '../conversation/useConversation'

const key: InjectionKey<Conversation> = Symbol('conversation')

/** Creates the page's conversation and provides it to all components below. */
export function openConversation(): Conversation {
  const conversation = useConversation()
  provide(key, conversation)
  return conversation
}

export function useOpenConversation(): Conversation {
  const conversation = inject(key)
  if (!conversation)
    throw new Error('useOpenConversation() needs a parent that called openConversation()')
  return conversation
}

import type { ChatMessage } from '@/shared/chat'
import { sameId, storedId } from './rows'

interface LoadedMessages {
  messages: ChatMessage[]
  firstid: number
}

/**
 * The loaded messages that remain when the server's newest page arrives: those that the page has as well, older ones if
 * the page overlaps them, newer ones that arrived after the request, and unsent ones. All others were deleted.
 */
export function mergePage(loaded: LoadedMessages, page: LoadedMessages & { lastid: number }): LoadedMessages {
  const first = storedId(page.messages[0] ?? { id: 0 })
  const overlaps = first > 0 && loaded.messages.some(row => storedId(row) >= first && storedId(row) <= page.lastid)
  const messages = loaded.messages.filter((row) => {
    const id = storedId(row)
    return !id || id > page.lastid || (overlaps && id < first) || page.messages.some(message => sameId(message.id, row.id))
  })
  return { messages, firstid: overlaps ? loaded.firstid : page.firstid }
}

/** Removes the messages up to `cleared`, which the member has cleared on this phone. */
export function withoutCleared<Page extends { messages: ChatMessage[], firstid: number }>(page: Page, cleared: number): Page {
  const messages = page.messages.filter(row => storedId(row) > cleared)
  return messages.length === page.messages.length ? page : { ...page, messages, firstid: 0 }
}

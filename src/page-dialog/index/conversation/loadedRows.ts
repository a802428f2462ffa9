import type { ChatMessage } from '@/shared/chat'
import { sameId, storedId } from './rows'

interface Held {
  messages: ChatMessage[]
  firstid: number
}

/**
 * The held messages that stay when the server's newest page comes: those that it has too, older ones that it joins,
 * newer ones that have arrived since it was asked for, and what this phone alone has. What the page lacks is gone.
 */
export function besidePage(held: Held, page: Held & { lastid: number }): Held {
  const first = storedId(page.messages[0] ?? { id: 0 })
  const joins = first > 0 && held.messages.some(row => storedId(row) >= first && storedId(row) <= page.lastid)
  const messages = held.messages.filter((row) => {
    const id = storedId(row)
    return !id || id > page.lastid || (joins && id < first) || page.messages.some(message => sameId(message.id, row.id))
  })
  return { messages, firstid: joins ? held.firstid : page.firstid }
}

/** What the member has emptied on this phone stays away, and so does what is older. */
export function sinceClearing<Page extends { messages: ChatMessage[], firstid: number }>(page: Page, cleared: number): Page {
  const messages = page.messages.filter(row => storedId(row) > cleared)
  return messages.length === page.messages.length ? page : { ...page, messages, firstid: 0 }
}

import { topPage } from '@/platform/pages'

export interface Asker {
  /** id of the page that showed when the question went out */
  page: number | undefined
  /** it only looked something up: who has left the page needn't hear that it can't be seen */
  looksOnly: boolean
}

const askers = new WeakMap<object, Asker>()

export const askerNow = (looksOnly = false): Asker => ({ page: topPage()?.id, looksOnly })

export function rememberAsker(reply: unknown, asker: Asker) {
  if (typeof reply === 'object' && reply)
    askers.set(reply, asker)
}

/** Who asked for a reply. One that was put together here belongs to the page that shows. */
export const askerOf = (reply: unknown): Asker => (typeof reply === 'object' && reply && askers.get(reply)) || askerNow()

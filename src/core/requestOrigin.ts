import { topPage } from '@/platform/pages'

export interface RequestOrigin {
  /** id of the page that showed when the question went out */
  page: number | undefined
  /** it only looked something up: who has left the page needn't hear that it can't be seen */
  isReadOnly: boolean
}

const askers = new WeakMap<object, RequestOrigin>()

export const currentOrigin = (isReadOnly = false): RequestOrigin => ({ page: topPage()?.id, isReadOnly })

export function rememberOrigin(reply: unknown, asker: RequestOrigin) {
  if (typeof reply === 'object' && reply)
    askers.set(reply, asker)
}

/** Who asked for a reply. One that was put together here belongs to the page that shows. */
export const requestOriginOf = (reply: unknown): RequestOrigin => (typeof reply === 'object' && reply && askers.get(reply)) || currentOrigin()

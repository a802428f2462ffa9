import { topPage } from '@/platform/pages'

export interface RequestOrigin {
  /** id of the page that was on top when the request was sent */
  page: number | undefined
  /** the request only reads data: its refusal isn't shown to a member who has left the page */
  isReadOnly: boolean
}

const origins = new WeakMap<object, RequestOrigin>()

export const currentOrigin = (isReadOnly = false): RequestOrigin => ({ page: topPage()?.id, isReadOnly })

export function rememberOrigin(reply: unknown, origin: RequestOrigin) {
  if (typeof reply === 'object' && reply)
    origins.set(reply, origin)
}

/** The origin of a reply's request. A reply that the app built itself belongs to the page on top. */
export const requestOriginOf = (reply: unknown): RequestOrigin => (typeof reply === 'object' && reply && origins.get(reply)) || currentOrigin()

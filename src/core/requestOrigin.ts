import { topPage } from '@/platform/pages'
import { followResult } from '@/platform/ui'

export interface RequestOrigin {
  /** id of the page that was on top when the request was sent */
  page: number | undefined
  /** the request only reads data: its refusal isn't shown to a member who has left the page */
  isReadOnly: boolean
  /** The member still reads the success that the request followed from: a failed reload isn't told. */
  isResultShown?: () => boolean
}

const origins = new WeakMap<object, RequestOrigin>()
/** why the server refused the last request for data, and the page that sent it */
let refusal: { page: number | undefined, reason: string } | undefined

export function currentOrigin(isReadOnly = false): RequestOrigin {
  const page = topPage()?.id
  if (isReadOnly && refusal?.page === page)
    refusal = undefined
  return { page, isReadOnly, isResultShown: followResult() }
}

export const noteRefusal = (page: number | undefined, reason: string) => void (refusal = { page, reason })

/** Why the page on top has no data, if the server said so. */
export const refusalReason = () => refusal && refusal.page === topPage()?.id ? refusal.reason : ''

export function rememberOrigin(reply: unknown, origin: RequestOrigin) {
  if (typeof reply === 'object' && reply)
    origins.set(reply, origin)
}

/** The origin of a reply's request. A reply that the app built itself belongs to the page on top. */
export const requestOriginOf = (reply: unknown): RequestOrigin => (typeof reply === 'object' && reply && origins.get(reply)) || currentOrigin()

import { topPage } from '@/platform/pages'
import { followResult } from '@/platform/ui'

export interface RequestOrigin {
  /** id of the page that sent the request, 0 if it isn't open any more; undefined if the request concerns the whole app */
  page: number | undefined
  /** the request only reads data: its refusal isn't shown to a member who has left the page */
  isReadOnly: boolean
  /** The member still reads the success that the request followed from: a failed reload isn't told. */
  isResultShown?: () => boolean
  /** The member already knows that the line is down. */
  isFailureKnown?: boolean
}

const origins = new WeakMap<object, RequestOrigin>()
/** why the server refused the last request for data, and the page that sent it */
let refusal: { page: number | undefined, reason: string } | undefined

/** The page whose request has just been answered, and the page that was on top by then. */
let answered: { page?: number, top?: number } | undefined
/** Promises that may settle between an answer and what a page makes of it; a few are usual. */
const MAX_STEPS = 100

/**
 * The page that messages and requests come from: the page on top, but while the answer to an earlier request is being
 * handled, the page that sent that request.
 */
export function speakingPage(): number | undefined {
  const top = topPage()?.id
  return answered?.top === top ? answered?.page ?? top : top
}

/** Whether the answer that is being handled belongs to a page that the member has left. */
export const isLate = (): boolean => speakingPage() !== topPage()?.id

let isFailureKnown = false

/** Loads the present state after a change without an answer, of which the member was told. */
export function reloadAfterFailure(reload: () => unknown) {
  isFailureKnown = true
  try {
    void reload()
  }
  finally {
    isFailureKnown = false
  }
}

export function currentOrigin(isReadOnly = false, page = speakingPage()): RequestOrigin {
  if (isReadOnly && refusal?.page === page)
    refusal = undefined
  return { page, isReadOnly, isFailureKnown, isResultShown: followResult() }
}

export const noteRefusal = (page: number | undefined, reason: string) => void (refusal = { page, reason })

/** Why the page on top has no data, empty if the server gave no reason; undefined if it hasn't refused. */
export const refusalReason = () => refusal && refusal.page === topPage()?.id ? refusal.reason : undefined

export function rememberOrigin(reply: unknown, origin: RequestOrigin) {
  if (typeof reply === 'object' && reply)
    origins.set(reply, origin)
  void speakFor(origin.page)
}

/** Ends before the next tap or timer, which have nothing to do with the answer. */
async function speakFor(page: number | undefined) {
  const answer = { page, top: topPage()?.id }
  answered = answer
  for (let step = 0; step < MAX_STEPS && answered === answer; step++)
    await undefined
  if (answered === answer)
    answered = undefined
}

/** The origin of a reply's request. A reply that the app built itself has none of its own. */
export const requestOriginOf = (reply: unknown): RequestOrigin => (typeof reply === 'object' && reply && origins.get(reply)) || currentOrigin()

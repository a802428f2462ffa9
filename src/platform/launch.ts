import { readEncodedQuery, readHash, type Query, type Target } from './pages/address'
import type { HistoryPlace } from './pages/browserHistory'
import { findPage, homePath } from './pages/registry'

// The address changes with the pages, so the one that the app was started with is read at once.
const { hash, search } = location
const place = history.state as HistoryPlace | null

/** Whether the page was open before a reload, so that its query comes from the app itself and not from a link. */
export const isReloaded = (): boolean => Boolean(place?.path && place.query)

function target(): Target | undefined {
  if (place?.path && place.query)
    return { path: place.path, query: place.query }
  return readHash(hash)
}

/**
 * The page that a link, a bookmark or a reload names, to be opened above the home page. This is untrusted input: only
 * registered pages count.
 */
export function launchTarget(): Target | undefined {
  const requested = target()
  return requested && requested.path !== homePath() && findPage(requested.path) ? requested : undefined
}

/** The query that the app was started with: "?fromuid=5" before the page's address, or the home page's own query. */
export function launchQuery(): Query {
  const requested = target()
  const isHome = !requested?.path || requested.path === homePath()
  return { ...readEncodedQuery(search), ...isHome ? requested?.query : undefined }
}

const CLOSED_QUERY = '?closed'

/** Reloads the document without the app, as a screen that says that the app is closed. */
export const showClosedScreen = () => location.replace(`/${CLOSED_QUERY}`)

export const isClosedScreen = () => search === CLOSED_QUERY

/**
 * Whether the app runs inside a frame of itself, because a web page that it shows links back to it. A second instance
 * there would act on the member's session.
 */
export function isFramedByItself(): boolean {
  try {
    return window.top !== window && window.top?.location.origin === location.origin
  }
  catch {
    return false
  }
}

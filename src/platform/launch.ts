import { readEncodedQuery, readHash, type Query, type Target } from './pages/address'
import type { HistoryPlace } from './pages/browserHistory'
import { findPage, homePath } from './pages/registry'

// The address follows the pages later on, so what the app was started with is read at once.
const { hash, search } = location
const place = history.state as HistoryPlace | null

function target(): Target | undefined {
  if (place?.path && place.query)
    return { path: place.path, query: place.query }
  return readHash(hash)
}

/** The page that a link, a bookmark or a reload asks for; it opens above the home page. Outside input: only registered pages count. */
export function launchTarget(): Target | undefined {
  const asked = target()
  const page = asked && asked.path !== homePath() ? findPage(asked.path) : undefined
  return page && !page.inner ? asked : undefined
}

/** What the app itself was started with: "?fromuid=5" before the page's address or on the home page's. */
export function launchQuery(): Query {
  const asked = target()
  const isHome = !asked?.path || asked.path === homePath()
  return { ...readEncodedQuery(search), ...isHome ? asked?.query : undefined }
}

const farewell = '?closed'

/** Ends whatever runs: nothing of the app is left but a page that says so. */
export const showClosedScreen = () => location.replace(`/${farewell}`)

export const isClosedScreen = () => search === farewell

/** A web page that the app shows has led back to the app. A second one there would act on the member's session. */
export function isFramedByItself(): boolean {
  try {
    return window.top !== window && window.top?.location.origin === location.origin
  }
  catch {
    return false
  }
}

import { core } from '@/core'
import { onHide, onShow, onUnload } from '@/platform/pages'

/** Shorter stays aren't reported. */
const MIN_SECONDS = 3
const MAX_SECONDS = 7200

/** Reports to the server how long the member stayed on a page. */
export function useStay(type: string) {
  /** ms timestamp; 0 while the page is hidden */
  let since = 0

  function report() {
    const seconds = since && Math.floor((Date.now() - since) / 1000)
    since = 0
    if (core.userinfo.uid && seconds >= MIN_SECONDS)
      core.get('signin/reportActivity', { type, seconds: Math.min(seconds, MAX_SECONDS) }, { quiet: true }).catch(() => {})
  }

  onShow(() => since = Date.now())
  onHide(report)
  onUnload(report)
}

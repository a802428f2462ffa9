import { useEventListener } from '@vueuse/core'
import { onScopeDispose, watch } from 'vue'
import { writeHash, type Target } from './address'
import { onHide, usePage } from './hooks'
import { pressBack, topPage } from './stack'

/**
 * The app lives on the last of three entries. A back lands on one below, and the app steps forward again by itself:
 * new entries without a touch in between would be skipped by the browser, and the next back would leave the app.
 * Two entries below leave room for a second press that comes before the step forward.
 */
const TOP = 2

/** Kept with the browser's entry, so a reload finds the page and its exact query. */
export interface HistoryPlace extends Partial<Target> {
  level: number
}

const here = () => (history.state as HistoryPlace | null)?.level

/** Puts the entries that a back may land on under the present one. */
function rise(address = location.href) {
  const place = { ...history.state, level: TOP }
  history.replaceState({ level: 0 }, '', location.pathname)
  for (let level = 1; level < TOP; level++)
    history.pushState({ level }, '')
  history.pushState(place, '', address)
}

/**
 * For whoever shows a frame. Where that has been lies in the browser's history above the app's own entries, and once
 * the frame is out of sight each of these would swallow a press of the back button. So the app moves on top of them.
 */
export function useFrameHistory(): void {
  const { isOnTop } = usePage()
  const leave = () => here() === TOP && rise()
  onHide(() => isOnTop() || leave())
  onScopeDispose(leave)
}

/** The browser's address follows the page on top, and its back button goes back in the app. */
export function useBrowserHistory(): void {
  let level = here() ?? 0
  if (level < TOP) {
    rise(location.pathname)
    level = TOP
  }

  function writeAddress() {
    const page = topPage()
    if (!page || here() !== TOP)
      return
    const { path, query } = page
    try {
      history.replaceState({ level: TOP, path, query: { ...query } } satisfies HistoryPlace, '', location.pathname + writeHash(page))
    }
    catch (error) {
      // Browsers refuse too many changes in a short time; the next one sets it right.
      console.warn('The address was not updated:', error)
    }
  }

  function followBrowser() {
    const now = here()
    if (now === undefined)
      return
    const wentBack = now < level
    level = now
    if (now < TOP)
      history.go(TOP - now)
    else
      writeAddress()
    if (wentBack)
      pressBack().catch(console.error)
  }

  /** An address typed by hand or a plain link: start afresh there. */
  function followTyped() {
    if (here() === undefined)
      location.reload()
  }

  watch(topPage, writeAddress, { immediate: true })
  useEventListener(window, 'popstate', followBrowser)
  useEventListener(window, 'hashchange', followTyped)
}

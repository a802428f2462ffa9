import { useEventListener } from '@vueuse/core'
import { onScopeDispose, watch } from 'vue'
import { writeHash, type Target } from './address'
import { onHide, usePage } from './hooks'
import { pressBack, topPage } from './stack'

/**
 * The app always stays on the last of three history entries. A press of the back button goes to a lower entry; the app
 * handles it and moves forward again. New entries can't be added instead: without a touch the browser would skip them,
 * and the next press would leave the app. There are two lower entries because a second press may come before the app
 * has moved forward.
 */
const TOP = 2

/** Stored with the history entry, so that a reload restores the page and its exact query. */
export interface HistoryPlace extends Partial<Target> {
  level: number
}

const currentLevel = () => (history.state as HistoryPlace | null)?.level

/** Adds the two lower entries and puts the current one on top of them. */
function addEntries(address = location.href) {
  const place = { ...history.state, level: TOP }
  history.replaceState({ level: 0 }, '', location.pathname)
  for (let level = 1; level < TOP; level++)
    history.pushState({ level }, '')
  history.pushState(place, '', address)
}

/**
 * For components that show an iframe. Navigation inside the iframe adds history entries above the app's own, and each
 * of them would take a press of the back button after the iframe has closed. So the app adds its entries again on top
 * of them.
 */
export function useFrameHistory(): void {
  const { isOnTop } = usePage()
  const leave = () => currentLevel() === TOP && addEntries()
  onHide(() => isOnTop() || leave())
  onScopeDispose(leave)
}

/** Keeps the browser's address in sync with the page on top, and handles its back button. */
export function useBrowserHistory(): void {
  let level = currentLevel() ?? 0
  if (level < TOP) {
    addEntries(location.pathname)
    level = TOP
  }

  function writeAddress() {
    const page = topPage()
    if (!page || currentLevel() !== TOP)
      return
    const { path, query } = page
    try {
      history.replaceState({ level: TOP, path, query: { ...query } } satisfies HistoryPlace, '', location.pathname + writeHash(page))
    }
    catch (error) {
      // Browsers refuse too many changes in a short time. The next page updates the address.
      console.warn('The address was not updated:', error)
    }
  }

  function followBrowser() {
    const now = currentLevel()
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

  /** The address was typed or a plain link was followed: reload the app there. */
  function followTyped() {
    if (currentLevel() === undefined)
      location.reload()
  }

  watch(topPage, writeAddress, { immediate: true })
  useEventListener(window, 'popstate', followBrowser)
  useEventListener(window, 'hashchange', followTyped)
}

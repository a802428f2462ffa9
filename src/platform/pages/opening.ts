import { shallowRef, type Component } from 'vue'
import { loadPage } from './registry'

/** ms after which a page that is still loading shows a loading state */
const LOADING_DELAY = 150

/** The code of the next page is loading, so a second tap must not open another page. */
export const opening = shallowRef(false)
/** Loading takes longer, so the member sees a loading state. */
export const slowOpening = shallowRef(false)
let cancel: (() => void) | undefined

/** Loads the component of a page; undefined when the member went back meanwhile. */
export async function fetchPage(path: string, canCancel: boolean): Promise<Component | undefined> {
  if (!canCancel)
    return loadPage(path)
  const cancelled = new Promise<undefined>((resolve) => {
    cancel = () => resolve(undefined)
  })
  opening.value = true
  const timer = setTimeout(() => { slowOpening.value = true }, LOADING_DELAY)
  try {
    return await Promise.race([loadPage(path), cancelled])
  }
  finally {
    clearTimeout(timer)
    opening.value = false
    slowOpening.value = false
    cancel = undefined
  }
}

/** Cancels the page that is loading; false when there is none. */
export function cancelOpening(): boolean {
  cancel?.()
  return !!cancel
}

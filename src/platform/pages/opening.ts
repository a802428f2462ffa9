import { shallowRef, type Component } from 'vue'
import { loadPage } from './registry'

/** Chunks that come quicker than this need no loading state. */
const SLOW = 150

/** The next page's code is on its way: a second tap must not open another one. */
export const opening = shallowRef(false)
/** It takes a while: the member sees a page that loads. */
export const slowOpening = shallowRef(false)
let cancel: (() => void) | undefined

/** Undefined when the member went back before the page arrived. */
export async function fetchPage(path: string, canCancel: boolean): Promise<Component | undefined> {
  if (!canCancel)
    return loadPage(path)
  const cancelled = new Promise<undefined>((resolve) => {
    cancel = () => resolve(undefined)
  })
  opening.value = true
  const timer = setTimeout(() => { slowOpening.value = true }, SLOW)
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

/** False when no page is on its way. */
export function cancelOpening(): boolean {
  cancel?.()
  return !!cancel
}

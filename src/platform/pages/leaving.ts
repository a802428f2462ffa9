import { shallowReactive } from 'vue'

/** The timers of pages that are about to lead elsewhere, by the ids of the pages. */
const timers = shallowReactive(new Map<number | undefined, ReturnType<typeof setTimeout>>())

export const isLeaving = (pageId: number) => timers.has(pageId)

export function cancelLeaving(pageId: number | undefined): void {
  clearTimeout(timers.get(pageId))
  timers.delete(pageId)
}

/**
 * Calls `leave` after a delay in ms in which the member reads a result. Meanwhile the page takes no input, since a second
 * tap would repeat the action. A page has only one way out: a newer one replaces the older.
 */
export function leaveLater(pageId: number | undefined, delay: number, leave: () => void): void {
  cancelLeaving(pageId)
  timers.set(pageId, setTimeout(() => {
    timers.delete(pageId)
    leave()
  }, delay))
}

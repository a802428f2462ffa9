/** The timers of pages that are about to lead elsewhere, by the ids of the pages. */
const timers = new Map<number | undefined, ReturnType<typeof setTimeout>>()
const locked = new Set<number | undefined>()

/** Whether the page takes no tap but "back", because its action has succeeded. */
export const isLeaving = (pageId: number) => locked.has(pageId)

export function cancelLeaving(pageId: number | undefined): void {
  clearTimeout(timers.get(pageId))
  timers.delete(pageId)
  locked.delete(pageId)
}

/**
 * Calls `leave` after a delay in ms in which the member reads a result. Meanwhile the page takes no tap but "back", since
 * a second one would repeat the action, unless the server has refused it. A page has only one way out: a newer one
 * replaces the older.
 */
export function leaveLater(pageId: number | undefined, delay: number, leave: () => void, isRefused = false): void {
  cancelLeaving(pageId)
  if (!isRefused)
    locked.add(pageId)
  timers.set(pageId, setTimeout(() => {
    cancelLeaving(pageId)
    leave()
  }, delay))
}

const open: (() => void)[] = []
/** what waits until there is none */
const waiting: (() => void)[] = []

/** Something lies over the page that "back" should close first. Returns what to call when it is gone. */
export function openOverlay(dismiss: () => void): () => void {
  open.push(dismiss)
  return () => {
    const index = open.indexOf(dismiss)
    if (index >= 0)
      open.splice(index, 1)
    letNext()
  }
}

/** One at a time: each may open something that the others have to wait for. */
function letNext() {
  if (open.length || !waiting.length)
    return
  waiting.shift()!()
  setTimeout(letNext)
}

/** Closes the uppermost one as its cancel would; false when there is none. */
export function dismissOverlay(): boolean {
  const dismiss = open.at(-1)
  dismiss?.()
  return dismiss !== undefined
}

export const isCovered = () => open.length > 0

/** For what comes by itself: settles when nothing else lies over the page. */
export const whenUncovered = () => new Promise<void>((resolve) => {
  if (isCovered())
    waiting.push(resolve)
  else
    resolve()
})

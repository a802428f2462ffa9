import { ignoreSecondTap } from './secondTap'

/** ms in which a closed sheet slides away */
const SLIDE_TIME = 300

const open: (() => void)[] = []
/** callbacks that wait until no overlay is open */
const waiting: (() => void)[] = []

/** Registers an overlay that "back" closes before the page. Returns the function that removes it. */
export function openOverlay(dismiss: () => void): () => void {
  open.push(dismiss)
  return () => {
    const index = open.indexOf(dismiss)
    if (index >= 0)
      open.splice(index, 1)
    // It would land on another button of the sheet, which slides under the finger. A digit may be meant twice.
    ignoreSecondTap('[role=dialog] :not(.van-key)', SLIDE_TIME)
    callNext()
  }
}

/** Calls one waiting callback at a time, since each may open an overlay that the others have to wait for. */
function callNext() {
  if (open.length || !waiting.length)
    return
  waiting.shift()!()
  setTimeout(callNext)
}

/** Cancels the topmost overlay; false when there is none. */
export function dismissOverlay(): boolean {
  const dismiss = open.at(-1)
  dismiss?.()
  return dismiss !== undefined
}

export const isCovered = () => open.length > 0

/** Resolves when no overlay is open. For messages that appear without an action of the member. */
export const whenUncovered = () => new Promise<void>((resolve) => {
  if (isCovered())
    waiting.push(resolve)
  else
    resolve()
})

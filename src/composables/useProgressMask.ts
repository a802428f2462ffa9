import { holdMask } from '@/core/loadingMask'
import { onUnload } from '@/platform/pages'
import { showMask } from '@/platform/ui'

/**
 * Covers the screen with a progress text during a long task. An empty text removes the mask. The task continues when
 * its page is closed, but the mask is removed.
 */
export function useProgressMask() {
  let release = () => {}
  let hasLeft = false
  onUnload(() => {
    hasLeft = true
    release()
  })

  function show(text: string) {
    const last = release
    // Shown again each time, since a toast may have removed the mask meanwhile.
    release = text && !hasLeft ? holdMask(text) : () => {}
    last()
    if (text && !hasLeft)
      showMask(text)
  }

  return async function masked<Result>(text: string, run: (show: (text: string) => void) => Promise<Result>): Promise<Result> {
    show(text)
    try {
      return await run(show)
    }
    finally {
      show('')
    }
  }
}

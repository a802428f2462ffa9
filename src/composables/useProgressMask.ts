import { holdMask } from '@/core/loadingMask'
import { onUnload } from '@/platform/pages'
import { showMask } from '@/platform/ui'

/**
 * Covers the screen while a long run tells how far it is; an empty text uncovers it. A run goes on when its page is
 * closed, and the mask goes.
 */
export function useProgressMask() {
  let release = () => {}
  let hasLeft = false
  onUnload(() => {
    hasLeft = true
    release()
  })

  function tell(text: string) {
    const last = release
    // Held anew each time: a toast may have taken the mask away meanwhile.
    release = text && !hasLeft ? holdMask(text) : () => {}
    last()
    if (text && !hasLeft)
      showMask(text)
  }

  return async function masked<Result>(text: string, run: (tell: (text: string) => void) => Promise<Result>): Promise<Result> {
    tell(text)
    try {
      return await run(tell)
    }
    finally {
      tell('')
    }
  }
}

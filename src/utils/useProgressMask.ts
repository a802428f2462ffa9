import { holdMask } from '@/core/loading'
import { onUnload } from '@/platform/pages'
import { showMask } from '@/platform/ui'

/** Covers the screen while a long run tells how far it is. A run goes on when its page is closed, and the mask goes. */
export function useProgressMask() {
  let unmask: (() => void) | undefined
  onUnload(() => unmask?.())

  return async function masked<Result>(text: string, run: (tell: (text: string) => void) => Promise<Result>): Promise<Result> {
    const release = holdMask(text)
    unmask = () => {
      unmask = undefined
      release()
    }
    try {
      return await run(text => unmask && showMask(text))
    }
    finally {
      unmask?.()
    }
  }
}

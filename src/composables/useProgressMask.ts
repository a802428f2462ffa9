import { holdMask } from '@/core/loadingMask'
import { usePage } from '@/platform/pages'
import { showMask } from '@/platform/ui'

/**
 * Covers the screen with a progress text during a long task. An empty text removes the mask. The task continues when
 * its page is closed, but the mask is removed.
 */
export function useProgressMask() {
  const { page, isOnTop } = usePage()
  let release = () => {}

  function show(text: string) {
    const last = release
    // Shown again each time, since a toast may have removed the mask meanwhile.
    release = text ? holdMask(text, page.id) : () => {}
    last()
    if (text && isOnTop())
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

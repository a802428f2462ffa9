import { useEventListener } from '@vueuse/core'
import { ref } from 'vue'
import { usePage } from '@/platform/pages'

/** Smaller changes are the browser's own bars. */
const keyboardAtLeast = 120

/**
 * Tells when the on-screen keyboard opens. Most phones make the page shorter for it; others lay it over
 * the page: `covered` is how many pixels of the page then lie below it.
 */
export function useKeyboardInset(opened: () => void) {
  const covered = ref(0)
  const view = window.visualViewport
  const { isOnTop } = usePage()
  let height = view?.height ?? 0

  function resized() {
    if (!view || view.scale > 1.01)
      return
    const before = height
    height = view.height
    const hidden = window.innerHeight - height
    covered.value = hidden >= keyboardAtLeast ? hidden : 0
    if (!isOnTop() || before - height < keyboardAtLeast)
      return
    // Browsers that cover the page also push it up; there is room for all of it now.
    if (covered.value)
      window.scrollTo(0, 0)
    opened()
  }

  useEventListener(view, 'resize', resized)
  return { covered }
}

import { useEventListener } from '@vueuse/core'
import { ref } from 'vue'
import { usePage } from '@/platform/pages'

/** px; smaller changes of the height come from the browser's own bars */
const MIN_KEYBOARD_HEIGHT = 120

/**
 * Calls `opened` when the on-screen keyboard opens. Most phones shrink the page for it. On others it covers the page,
 * and `covered` is the covered height in px.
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
    covered.value = hidden >= MIN_KEYBOARD_HEIGHT ? hidden : 0
    if (!isOnTop() || before - height < MIN_KEYBOARD_HEIGHT)
      return
    // Browsers that cover the page also scroll it. That isn't needed, since the page leaves room for the keyboard.
    if (covered.value)
      window.scrollTo(0, 0)
    opened()
  }

  useEventListener(view, 'resize', resized)
  return { covered }
}

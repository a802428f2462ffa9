import { inject, onScopeDispose, watch } from 'vue'
import { openOverlay } from '@/platform/overlays'
import { topPage } from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'

/** While something lies over its page, "back" dismisses it instead of leaving the page. */
export function useOverlay(isOpen: () => boolean, dismiss: () => void): void {
  /** none for what lies above all pages */
  const page = inject(pageKey, undefined)
  let leave = () => {}

  // A page that has opened above hides both, and "back" is its own.
  watch(() => isOpen() && (!page || page === topPage()), (open) => {
    leave()
    leave = open ? openOverlay(dismiss) : () => {}
  }, { immediate: true })
  onScopeDispose(() => leave())
}

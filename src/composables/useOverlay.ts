import { inject, onScopeDispose, watch } from 'vue'
import { openOverlay } from '@/platform/overlays'
import { topPage } from '@/platform/pages'
import { pageKey } from '@/platform/pages/hooks'

/** While an overlay is open, "back" closes it instead of the page. */
export function useOverlay(isOpen: () => boolean, dismiss: () => void): void {
  /** undefined for components above all pages */
  const page = inject(pageKey, undefined)
  let remove = () => {}

  // When another page is on top, "back" belongs to that page.
  watch(() => isOpen() && (!page || page === topPage()), (open) => {
    remove()
    remove = open ? openOverlay(dismiss) : () => {}
  }, { immediate: true })
  onScopeDispose(() => remove())
}

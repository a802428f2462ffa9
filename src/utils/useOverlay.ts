import { onScopeDispose, watch } from 'vue'
import { openOverlay } from '@/platform/overlays'

/** While something lies over the page, "back" dismisses it instead of leaving the page. */
export function useOverlay(isOpen: () => boolean, dismiss: () => void): void {
  let leave = () => {}
  watch(isOpen, (open) => {
    leave()
    leave = open ? openOverlay(dismiss) : () => {}
  }, { immediate: true })
  onScopeDispose(() => leave())
}

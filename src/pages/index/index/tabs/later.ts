import { type AsyncComponentLoader, type Component, defineAsyncComponent, h } from 'vue'
import LoadFailed from '@/components/LoadFailed.vue'
import LoadingHint from '@/components/LoadingHint.vue'

/** Browsers may remember that a script didn't load until the page is loaded anew. */
const Failed = () => h(LoadFailed, { onRetry: () => location.reload() })

/** A part of the home page whose code loads when it is first shown. */
export function later(loader: AsyncComponentLoader): Component {
  return defineAsyncComponent({ loader, loadingComponent: LoadingHint, errorComponent: Failed })
}

import { type AsyncComponentLoader, type Component, defineAsyncComponent, h } from 'vue'
import LoadFailed from '@/components/lists/LoadFailed.vue'
import LoadingHint from '@/components/lists/LoadingHint.vue'
import { restart } from '@/platform/newBuild'
import { usePage } from '@/platform/pages'

/**
 * Some browsers don't request a failed script again until the app is reloaded. That waits while the member uses another
 * page: they would lose what they do there, or be asked about it.
 */
function Failed() {
  const { isOnTop } = usePage()
  return h(LoadFailed, { onRetry: () => isOnTop() && restart() })
}

const loaders: AsyncComponentLoader[] = []

/** A tab whose code is loaded when it is first shown. */
export function lazyTab(loader: AsyncComponentLoader): Component {
  return defineAsyncComponent({ loader, loadingComponent: LoadingHint, errorComponent: Failed })
}

/** The same for tabs that most members open: `preloadTabs` loads their code in advance. */
export function preloadedTab(loader: AsyncComponentLoader): Component {
  loaders.push(loader)
  return lazyTab(loader)
}

/**
 * Loads the code of the tabs one after another, so that the page stays responsive. A tab that fails is loaded again when
 * it is shown.
 */
export async function preloadTabs(): Promise<void> {
  for (const load of loaders)
    await load().catch(() => {})
}

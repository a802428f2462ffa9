import { type AsyncComponentLoader, type Component, defineAsyncComponent, h } from 'vue'
import LoadFailed from '@/components/lists/LoadFailed.vue'
import LoadingHint from '@/components/lists/LoadingHint.vue'

/** Browsers may remember that a script didn't load until the page is loaded anew. */
const Failed = () => h(LoadFailed, { onRetry: () => location.reload() })

const loaders: AsyncComponentLoader[] = []

/** A part of the home page whose code loads when it is first shown. */
export function onDemand(loader: AsyncComponentLoader): Component {
  return defineAsyncComponent({ loader, loadingComponent: LoadingHint, errorComponent: Failed })
}

/** The same for what most members open: it is made ready before. */
export function later(loader: AsyncComponentLoader): Component {
  loaders.push(loader)
  return onDemand(loader)
}

/** Brings the code of all parts, one after another, so that a member can use the page meanwhile. What doesn't come is asked for again when it is shown. */
export async function prepareParts(): Promise<void> {
  for (const load of loaders)
    await load().catch(() => {})
}

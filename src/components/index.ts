import type { App } from 'vue'
import cuCustom from '@/components/layout/cu-custom.vue'
import qamload from '@/components/layout/qamload.vue'
import authorizing from '@/components/overlays/authorizing.vue'
import offline from '@/components/overlays/offline.vue'

const shared = {
  qamload,
  'cu-custom': cuCustom,
  authorizing,
  offline,
}

/** Registers the components that nearly every page uses. Pages import all others themselves. */
export function registerComponents(app: App): void {
  for (const [name, component] of Object.entries(shared))
    app.component(name, component)
}

declare module 'vue' {
  interface GlobalComponents {
    qamload: typeof qamload
    'cu-custom': typeof cuCustom
    authorizing: typeof authorizing
    offline: typeof offline
  }
}

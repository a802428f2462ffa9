import type { Routes } from '../routing'

export const pluginRoutes: Routes = {
  /** What the face check costs, in yuan. */
  'plugin/authentication/config': () => ({ fee: 0, fee_text: '' }),
}

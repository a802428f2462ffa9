/*
 * Serves the whole region list in one answer, without sign-in.
 */
import type { Routes } from '../routing'
import { success } from '../routing'
import { regions } from '../site/regions'

export const routes: Routes = {
  'address/list': () => success('', { data: regions }),
}

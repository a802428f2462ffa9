/*
 * Tells the phone which member its session belongs to, with uid 0 for none.
 */
import type { Routes } from '../routing'

export const routes: Routes = {
  sessionping: ({ member }) => ({ uid: member?.uid ?? 0 }),
}

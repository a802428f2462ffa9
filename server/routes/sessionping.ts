import type { Routes } from '../routing'

export const sessionpingRoutes: Routes = {
  sessionping: ({ member }) => ({ uid: member?.uid ?? 0 }),
}

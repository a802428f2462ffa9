import type { Routes } from '../routing'
import { accountRoutes } from './account'
import { authRoutes } from './auth'
import { friendRoutes } from './friend'
import { memberRoutes } from './member'
import { siteRoutes } from './site'
import { uploadRoutes } from './upload'

export const routes: Routes = {
  ...siteRoutes,
  ...authRoutes,
  ...accountRoutes,
  ...memberRoutes,
  ...friendRoutes,
  ...uploadRoutes,
}

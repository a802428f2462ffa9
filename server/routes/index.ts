import type { Routes } from '../routing'
import { accountRoutes } from './account'
import { authRoutes } from './auth'
import { dialogRoutes } from './dialog'
import { friendRoutes } from './friend'
import { groupRoutes } from './group'
import { homeRoutes } from './home'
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
  ...homeRoutes,
  ...dialogRoutes,
  ...groupRoutes,
}

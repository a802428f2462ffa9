import type { Routes } from '../routing'
import { accountRoutes } from './account'
import { authRoutes } from './auth'
import { bindRoutes } from './bind'
import { dialogRoutes } from './dialog'
import { friendRoutes } from './friend'
import { groupRoutes } from './group'
import { homeRoutes } from './home'
import { memberRoutes } from './member'
import { profileRoutes } from './profile'
import { providerRoutes } from './provider'
import { registrationRoutes } from './registration'
import { securityRoutes } from './security'
import { siteRoutes } from './site'
import { uploadRoutes } from './upload'

export const routes: Routes = {
  ...siteRoutes,
  ...authRoutes,
  ...registrationRoutes,
  ...providerRoutes,
  ...bindRoutes,
  ...accountRoutes,
  ...securityRoutes,
  ...memberRoutes,
  ...profileRoutes,
  ...friendRoutes,
  ...uploadRoutes,
  ...homeRoutes,
  ...dialogRoutes,
  ...groupRoutes,
}

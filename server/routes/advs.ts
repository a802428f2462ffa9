import type { Routes } from '../routing'
import { siteOf } from '../data/site'

export const advsRoutes: Routes = {
  advs: ({ data }) => ({ maintop: [], splash: [], discovery: [], dialog: [], releasedate: siteOf(data).releasedate }),
}

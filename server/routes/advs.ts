import type { AdSlotConfig } from '../../src/components/advs/record'
import type { Routes } from '../routing'
import { siteOf } from '../data/site'

const createGroup = { type: 'text', content: '<p style="text-align:center">没有合适的群？<a href="group/create">自己建一个</a></p>', pic: '', url: '' }

export const advsRoutes: Routes = {
  advs: ({ data }): AdSlotConfig => ({ maintop: [], splash: [], discovery: [], dialog: [], group: [createGroup], releasedate: siteOf(data).releasedate }),
}

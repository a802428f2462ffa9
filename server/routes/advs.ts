import type { AdSlotConfig, AdSlotItem } from '../../src/components/advs/record'
import type { Routes } from '../routing'
import { staticUrl } from '../base/addresses'
import { siteOf } from '../data/site'
import { success, whole } from '../routing'

const line = (content: string) => ({ type: 'text', content: `<p style="text-align:center">${content}</p>`, pic: '', url: '' })

const createGroup = line('没有合适的群？<a href="group/create">自己建一个</a>')
const cuteNumber = line('再挑一个好记的号码？<a href="member/cutenumber">看看靓号</a>')

/** Adverts of single pages, by the numbers that these know. */
const sets: Record<number, AdSlotItem[]> = {
  8: [{ type: 'pic', content: '', pic: staticUrl('recommend/banner.svg'), url: 'recommend/plan' }],
}

export const routes: Routes = {
  advs: ({ data }): AdSlotConfig => ({ maintop: [], splash: [], discovery: [], dialog: [], group: [createGroup], vips: [cuteNumber], releasedate: siteOf(data).releasedate }),

  'advs/getById': ({ params }) => success('', { data: sets[whole(params.id)] ?? [] }),
}

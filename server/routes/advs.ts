import type { AdSlotConfig } from '../../src/components/advs/record'
import type { Routes } from '../routing'
import { siteOf } from '../data/site'

const line = (content: string) => ({ type: 'text', content: `<p style="text-align:center">${content}</p>`, pic: '', url: '' })

const createGroup = line('没有合适的群？<a href="group/create">自己建一个</a>')
const cuteNumber = line('再挑一个好记的号码？<a href="member/cutenumber">看看靓号</a>')

export const routes: Routes = {
  advs: ({ data }): AdSlotConfig => ({ maintop: [], splash: [], discovery: [], dialog: [], group: [createGroup], vips: [cuteNumber], releasedate: siteOf(data).releasedate }),
}

/*
 * Decides which adverts a page receives. The entries are built once on loading and grouped by
 * place into none, quiet and loud, which advs lays over one another. Both routes ask hasAdverts
 * first, so the site's switch and a member's right to hide adverts apply to each.
 */
import type { AdSlotConfig, AdSlotItem } from '../../src/components/adverts/advs/advs.dto'
import { staticUrl } from '../base/addresses'
import { siteOf } from '../data/site'
import { rightsOf } from '../members/memberGroups'
import type { Call, Routes } from '../routing'
import { success, whole } from '../routing'

/**
 * The content enters the markup unescaped, which the links below need, so it suits fixed text
 * only.
 */
const line = (content: string) => ({ type: 'text', content: `<p style="text-align:center">${content}</p>`, pic: '', url: '' })

const createGroup = line('没有合适的群？<a href="group/create">自己建一个</a>')
const cuteNumber = line('再挑一个好记的号码？<a href="member/cutenumber">看看靓号</a>')

const support = line('付款遇到问题？<a href="robot/index">联系客服</a>')

const picture = (name: string, url: string) => ({ type: 'pic', content: '', pic: staticUrl(name), url })
const plan = picture('recommend/banner.svg', 'recommend/plan')
const feedAdvert = { type: 'adview', content: '2001', pic: '', url: '' }

/**
 * Gives the places an empty list each, so a page finds an array there even without adverts.
 */
const none = { group: [], vips: [], payment: [], commission: [], moment: [], pengyouquan: [], discovery: [], maintop: [], splash: [], dialog: [] }
const quiet = { group: [createGroup], vips: [cuteNumber], payment: [support], moment: [plan], pengyouquan: [feedAdvert] }
const loud = { maintop: [picture('recommend/strip.svg', 'recommend/plan'), picture('recommend/signin.svg', 'member/signin')], splash: [plan], dialog: [plan] }

/** Adverts of single pages, by the number with which a page asks for them. */
const sets: Record<number, AdSlotItem[]> = { 8: [plan] }

/**
 * A visitor has no group whose hideadvs could apply, so the site's switch alone decides.
 */
const hasAdverts = ({ data, member }: Call) => siteOf(data).adverts && !(member && rightsOf(member).hideadvs)

export const routes: Routes = {
  advs(call): AdSlotConfig {
    const { loudAdverts, releasedate } = siteOf(call.data)
    // Spreading false adds nothing, so a failed check leaves the empty lists. With quiet alone,
    // maintop, splash and dialog stay empty; releasedate is sent in either case.
    return { ...none, ...hasAdverts(call) && { ...quiet, ...loudAdverts && loud }, releasedate }
  },

  'advs/getById': call => success('', { data: hasAdverts(call) ? sets[whole(call.params.id)] ?? [] : [] }),
}

/*
 * Fills the tabs of the moments page. `moment` returns the square, albums and groups together with
 * the discoveries, and `moment/fetch` returns one of those three lists by name. Both call the same
 * functions in `lists`, so a list has the same form either way.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { MomentLists, MomentTabData } from '../../src/components/moments/dynamic/dynamic.dto'
import { groupMembers, groups } from '../data/groups'
import { circlePage, squarePage } from '../moments/feeds'
import { momentRecord } from '../moments/moments'
import { topics } from '../moments/posting'
import { paged } from '../paging'
import type { Call, Routes } from '../routing'
import { Refusal, text } from '../routing'
import { discoveriesFor } from '../site/discoveries'

/**
 * Asks for one function per key of `MomentLists` with the matching reply, so a list that is added
 * to that type won't compile until it is handled here.
 */
type Lists = { [Name in keyof MomentLists]: (call: Call) => MomentLists[Name] }

/**
 * Turns a page of a feed into a list's reply. The rows become records for the current viewer, who
 * may be a visitor.
 */
function momentList(call: Call, { page, has_more, list }: ReturnType<typeof squarePage>) {
  return { page, loadmore: has_more === 1, list: list.map(row => momentRecord(call.data, call.member, row)) }
}

/**
 * What visitors get for `albums`, since `circlePage` needs a member.
 */
const nothing = { page: 1, loadmore: false, list: [] }

const lists: Lists = {
  square: call => ({ ...momentList(call, squarePage(call)), tags: topics, location: true }),

  // The app also sends the topic that is selected in the square, which doesn't filter this list.
  albums: call => call.member ? momentList(call, circlePage({ ...call, params: { ...call.params, tag: '' } }, call.member)) : nothing,

  groups(call) {
    const { id, pic, name, description } = groups
    // The inner join keeps only groups in which the member has a row; a visitor is matched as uid
    // 0. `$dynamic()` lets `paged` go on building the query.
    const own = call.data.db.select({ id, pic, name, description }).from(groups)
      .innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, call.member?.uid ?? 0)))
      .orderBy(desc(groups.id)).$dynamic()
    const { page, has_more, list } = paged(call, own)
    return { page, loadmore: has_more === 1, list }
  },
}

export const routes: Routes = {
  // `nears` is only a tab here: it has no entry in `lists`, so the reply carries no data for it.
  moment(call): MomentTabData {
    return {
      navs: [
        { id: 'square', title: '广场', url: '' },
        { id: 'albums', title: '朋友圈', url: '' },
        { id: 'groups', title: '群组', url: '' },
        { id: 'nears', title: '附近', url: '' },
        { id: 'discovery', title: '发现', url: '' },
      ],
      data: { discovery: discoveriesFor(call.member), square: lists.square(call), albums: lists.albums(call), groups: lists.groups(call) },
    }
  },

  'moment/fetch'(call) {
    const name = text(call.params.cid)
    // Only own keys pass, so an inherited name such as `toString` is refused and the cast below
    // holds.
    if (!Object.hasOwn(lists, name))
      throw new Refusal('参数错误')
    return lists[name as keyof MomentLists](call)
  },
}

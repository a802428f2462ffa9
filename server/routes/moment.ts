import type { MomentLists, MomentTabData } from '../../src/components/dynamic/record'
import type { Call, Routes } from '../routing'
import { and, desc, eq, inArray, or } from 'drizzle-orm'
import { groupMembers, groups } from '../data/groups'
import { moments } from '../data/moments'
import { circleOf, momentRecord } from '../moments/moments'
import { paged } from '../paging'
import { Refusal, text } from '../routing'
import { momentPage } from './album'
import { topics } from './album/post'
import { discoveries } from './navigation'

type Lists = { [Name in keyof MomentLists]: (call: Call) => MomentLists[Name] }

function momentList(call: Call, condition: Parameters<typeof momentPage>[1]) {
  const { page, has_more, list } = momentPage(call, condition)
  return { page, loadmore: has_more === 1, list: list.map(row => momentRecord(call.data, call.member, row)) }
}

const nothing = { page: 1, loadmore: false, list: [] }

const lists: Lists = {
  square: call => ({ ...momentList(call, eq(moments.insquare, true)), tags: topics, location: true }),

  albums(call) {
    const uid = call.member?.uid
    // The square's topic travels along.
    const all = { ...call, params: { ...call.params, tag: '' } }
    return uid ? momentList(all, or(eq(moments.uid, uid), inArray(moments.uid, circleOf(call.data, uid)))) : nothing
  },

  groups(call) {
    const { id, pic, name, description } = groups
    const own = call.data.db.select({ id, pic, name, description }).from(groups)
      .innerJoin(groupMembers, and(eq(groupMembers.gid, groups.id), eq(groupMembers.uid, call.member?.uid ?? 0)))
      .orderBy(desc(groups.id)).$dynamic()
    const { page, has_more, list } = paged(call, own)
    return { page, loadmore: has_more === 1, list }
  },
}

export const routes: Routes = {
  moment(call): MomentTabData {
    return {
      navs: [
        { id: 'square', title: '广场', url: '' },
        { id: 'albums', title: '朋友圈', url: '' },
        { id: 'groups', title: '群组', url: '' },
        { id: 'nears', title: '附近', url: '' },
        { id: 'discovery', title: '发现', url: '' },
      ],
      data: { discovery: discoveries, square: lists.square(call), albums: lists.albums(call), groups: lists.groups(call) },
    }
  },

  'moment/fetch'(call) {
    const name = text(call.params.cid)
    if (!Object.hasOwn(lists, name))
      throw new Refusal('参数错误')
    return lists[name as keyof MomentLists](call)
  },
}

/*
 * Builds the public page of a merchant by extending the owner's member profile with shop data,
 * distance, opening hours, the customer group and recent moments. Visitors may open it too, so the
 * member can be missing throughout. A view by anyone but the owner raises the counter before the
 * page is put together.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { MemberProfile } from '../../../src/page-member/index/member.dto'
import type { MerchantCard } from '../../../src/page-member/index/merchant/merchant.dto'
import { STORED_ORIGIN } from '../../base/addresses'
import { findGroup, groupMembers } from '../../data/groups'
import { findMember } from '../../data/members'
import { findMerchant, merchants } from '../../data/merchants'
import { moments } from '../../data/moments'
import { distanceFrom, kmText, openingOf } from '../../mall/merchants'
import { memberProfile } from '../../members/profile'
import { momentRecord, visibleTo } from '../../moments/moments'
import type { Call, Routes } from '../../routing'
import { Refusal, whole } from '../../routing'

const MAX_MOMENTS = 3
const MAX_AVATARS = 5

/**
 * A shop without a group, or whose group no longer exists, gets an empty group with id 0 instead
 * of an error.
 */
function groupOf({ data }: Call, gid: number): MerchantCard['group'] {
  const group = findGroup(data, gid)
  if (!group)
    return { id: 0, name: '', members: 0, pic: '', avatars: [], summary: '' }
  const members = data.rows(groupMembers, { gid })
  // Takes the first five members and then looks up their avatars. A member who is not found adds
  // an empty array, which flatMap drops, so there may be fewer than five.
  const avatars = members.slice(0, MAX_AVATARS).flatMap(({ uid }) => findMember(data, uid)?.avatar ?? [])
  return { id: gid, name: group.name, members: members.length, pic: group.pic, avatars, summary: group.description }
}

function momentsOf({ data, member }: Call, uid: number) {
  // The visibility condition is part of the query, so the limit counts only moments this viewer
  // may see. Filtering afterwards could leave fewer than three although more exist.
  const seen = data.db.select().from(moments).where(and(eq(moments.uid, uid), visibleTo(data, member))).orderBy(desc(moments.id)).limit(MAX_MOMENTS).all()
  return { title: '最新动态', list: seen.map(moment => momentRecord(data, member, moment)) }
}

export const routes: Routes = {
  'mall/merchant'(call): MemberProfile {
    const { data, member } = call
    const found = findMerchant(data, whole(call.params.id))
    if (!found)
      throw new Refusal('商家不存在', { redirect: '' })
    const { id, uid, gid, name, summary, logo, cover, tel, address, latitude, longitude, menus, goods, views } = found
    // A visitor has no uid and so counts as a view, while owners looking at their own shop do not.
    if (member?.uid !== uid)
      data.change(merchants, { id }, { views: views + 1 })
    // memberProfile reads the uid from the parameters, so the owner's uid is put in place of one
    // sent by the client. The request's id names the merchant, not a member.
    const card = memberProfile({ ...call, params: { ...call.params, uid } })
    return {
      ...card,
      navs: [],
      shareinfo: { title: name, cover: logo, url: `${STORED_ORIGIN}/#/page-member/index?mid=${id}`, desc: summary },
      merchant: {
        ...{ id, name, summary, logo, cover, tel, address, latitude, longitude, menus, goods },
        distance: kmText(distanceFrom(call)(found)),
        hours: openingOf(found),
        group: groupOf(call, gid),
        moments: momentsOf(call, uid),
      },
    }
  },
}

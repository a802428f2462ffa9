import type { MerchantCard } from '../../../src/page-member/index/merchant/record'
import type { MemberProfile } from '../../../src/page-member/index/record'
import type { Call, Routes } from '../../routing'
import { and, desc, eq } from 'drizzle-orm'
import { HERE } from '../../base/addresses'
import { findGroup, groupMembers } from '../../data/groups'
import { findMember } from '../../data/members'
import { merchants } from '../../data/merchants'
import { moments } from '../../data/moments'
import { momentRecord, visibleTo } from '../../moments/moments'
import { Refusal, whole } from '../../routing'
import { memberCard } from '../member/card'

const MOST_MOMENTS = 3
const MOST_AVATARS = 5

function groupOf({ data }: Call, gid: number): MerchantCard['group'] {
  const group = findGroup(data, gid)
  if (!group)
    return { id: 0, name: '', members: 0, pic: '', avatars: [], summary: '' }
  const members = data.rows(groupMembers, { gid })
  const avatars = members.slice(0, MOST_AVATARS).flatMap(({ uid }) => findMember(data, uid)?.avatar ?? [])
  return { id: gid, name: group.name, members: members.length, pic: group.pic, avatars, summary: group.description }
}

function momentsOf({ data, member }: Call, uid: number) {
  const seen = data.db.select().from(moments).where(and(eq(moments.uid, uid), visibleTo(data, member))).orderBy(desc(moments.id)).limit(MOST_MOMENTS).all()
  return { title: '最新动态', list: seen.map(moment => momentRecord(data, member, moment)) }
}

/** Hours such as "08:00-21:30". */
function isOpen(hours: string, now = new Date()): boolean {
  const clock = now.toTimeString().slice(0, 5)
  const [from = '', until = ''] = hours.split('-')
  return from <= clock && clock < until
}

export const routes: Routes = {
  'mall/merchant'(call): MemberProfile {
    const found = merchants.find(({ id }) => id === whole(call.params.id))
    if (!found)
      throw new Refusal('商家不存在', { redirect: '' })
    const { uid, gid, hours, ...shop } = found
    const card = memberCard({ ...call, params: { ...call.params, uid } })
    return {
      ...card,
      navs: [],
      shareinfo: { title: shop.name, cover: shop.logo, url: `${HERE}/#/page-member/index?mid=${shop.id}`, desc: shop.summary },
      merchant: {
        ...shop,
        hours: { opening: isOpen(hours), hours },
        group: groupOf(call, gid),
        moments: momentsOf(call, uid),
      },
    }
  },
}

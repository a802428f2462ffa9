import type { MemberGroups } from '../../../src/page-member/group/record'
import type { Routes } from '../../routing'
import { eq } from 'drizzle-orm'
import { groupMembers, groups } from '../../data/groups'
import { signedIn } from '../../routing'

export const memberGroupRoutes: Routes = {
  /** The groups that the member is in, in the order of joining. */
  'member/group'(call): MemberGroups {
    const joined = call.data.db
      .select({ id: groups.id, pic: groups.pic, name: groups.name, description: groups.description })
      .from(groupMembers)
      .innerJoin(groups, eq(groups.id, groupMembers.gid))
      .where(eq(groupMembers.uid, signedIn(call).uid))
      .orderBy(groupMembers.id)
      .all()
    return { title: '我的群组', groups: joined.map(group => ({ ...group, applys: 0 })) }
  },
}

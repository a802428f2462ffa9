/*
 * Returns the groups of the signed-in member under a fixed title.
 */
import type { MemberGroups } from '../../../src/page-member/group/memberGroups.dto'
import { groupsOf } from '../../groups/groupInfo'
import type { Routes } from '../../routing'
import { signedIn } from '../../routing'

export const routes: Routes = {
  'member/group': (call): MemberGroups => ({ title: '我的群组', groups: groupsOf(call.data, signedIn(call).uid) }),
}

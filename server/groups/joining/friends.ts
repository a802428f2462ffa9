import type { JoiningPreview } from '../../../src/pages/friend/recommend/friendRecommend.dto'
import type { Data } from '../../base/database'
import { balanceOf } from '../../data/accounts'
import type { Group } from '../../data/groups'
import { findGroupMember, groupExclusions } from '../../data/groups'
import type { Member } from '../../data/members'
import { activeMember, joinsGroupsDirectly } from '../../data/members'
import { isBlockedEitherWay, findFriendship } from '../../data/relations'
import { mayJoinMore } from '../groupLimits'

/** flow tickets for adding a friend who doesn't allow friends to add them to groups for free */
export const TICKETS_PER_FRIEND = 2
/** friends who can be added in one request */
const MAX_FRIENDS = 50

interface ClassifiedFriends {
  free: Member[]
  paid: Member[]
  /** in as many groups as their membership allows; they can only be invited */
  atLimit: Member[]
  inGroup: number[]
  /** inactive, no friend of the member, blocked on either side, or banned from the group */
  blocked: number[]
}

/** Sorts friends by how they can be added to a group. */
export function classifyFriends(data: Data, me: Member, { id: gid }: Group, uids: number[]): ClassifiedFriends {
  const classified: ClassifiedFriends = { free: [], paid: [], atLimit: [], inGroup: [], blocked: [] }
  for (const uid of new Set(uids)) {
    const friend = activeMember(data, uid)
    if (findGroupMember(data, gid, uid))
      classified.inGroup.push(uid)
    else if (!friend || !findFriendship(data, me.uid, uid) || isBlockedEitherWay(data, me.uid, uid) || data.find(groupExclusions, { gid, uid }))
      classified.blocked.push(uid)
    else
      classified[!mayJoinMore(data, friend) ? 'atLimit' : joinsGroupsDirectly(data, uid) ? 'free' : 'paid'].push(friend)
  }
  return classified
}

/** Whether friends can be added without an application or a fee. */
export const isOpenToFriends = ({ allowjoin, joinaudit, fee }: Group) => allowjoin && !joinaudit && !fee

/** What adding these friends would cost, and the reasons that prevent it. */
export function previewJoining(data: Data, me: Member, group: Group, uids: number[]): JoiningPreview {
  const { free, paid, atLimit, inGroup, blocked } = classifyFriends(data, me, group, uids)
  const total_cost = paid.length * TICKETS_PER_FRIEND
  const balance = balanceOf(data, me.uid, 'credit1') / 100
  const uidsOf = (list: Member[]) => list.map(({ uid }) => uid)
  const blockers = [
    ...group.joinaudit || group.fee ? ['group_paid_or_audited_blocked'] : [],
    ...group.allowjoin ? [] : ['feature_disabled'],
    ...uids.length > MAX_FRIENDS ? ['batch_too_large'] : [],
    ...total_cost > balance ? ['balance_insufficient'] : [],
  ]
  return { blockers, required: total_cost, balance, total_cost, preview: { paid_force_join: uidsOf(paid), free_auto_join: uidsOf(free), skipped: { in_group: inGroup, blocked: [...blocked, ...uidsOf(atLimit)] } } }
}

import type { Group } from '../../data/groups'
import type { Member } from '../../data/members'
import { checkMayPay } from '../../members/teenagerMode'
import type { Call } from '../../routing'
import { Refusal, success } from '../../routing'
import { freePlaces } from '../groupLimits'
import { BulkJoinJobs } from './bulkJoinJobs'
import { classifyFriends, isOpenToFriends, previewJoining } from './friends'
import { sendInvitations } from './invitations'
import { addFriends } from './joinGroup'

/**
 * Adds the friends who can join without a confirmation, if the group allows it, and sends the others an invitation.
 */
export function inviteFriends({ data }: Call, me: Member, group: Group, uids: number[]) {
  const { free, paid, atLimit } = classifyFriends(data, me, group, uids)
  const joining = group.auto_invite_join && isOpenToFriends(group) ? free.slice(0, Math.max(0, freePlaces(data, group))) : []
  const invited = [...free, ...paid, ...atLimit].filter(friend => !joining.includes(friend))
  if (joining.length)
    addFriends(data, group, me, joining)
  sendInvitations(data, me, group, invited)
  if (!joining.length && !invited.length)
    throw new Refusal('所选好友无法邀请')
  const results = [...joining.length ? [`${joining.length}位好友已进群`] : [], ...invited.length ? [`已向${invited.length}位好友发送邀请`] : []]
  return success(results.join('，'), { meta: { success_uids: joining.map(({ uid }) => uid), invited_uids: invited.map(({ uid }) => uid) } })
}

/** Adds friends in the background, for flow tickets where they don't allow it for free. Returns the key of the job. */
export function startBulkJoin(call: Call, me: Member, group: Group, uids: number[]) {
  const { blockers, required, balance } = previewJoining(call.data, me, group, uids)
  if (blockers.length)
    return { type: 'error', message: '暂时无法自动进群', meta: { blockers, required, balance } }
  // Refuses here once, instead of for each friend while the job runs.
  if (required)
    checkMayPay(call.data, me.uid)
  return success('已受理', { async: 1, batch_key: call.use(BulkJoinJobs).start(call.data, me, group, uids) })
}

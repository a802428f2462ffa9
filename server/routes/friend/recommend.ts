/*
 * Lets a member invite friends to a group: listing candidates, choosing all of them, previewing
 * the result, inviting, and asking how a bulk join is going. The group comes from ownGroup except
 * for the progress, which is found by its batch key. Choosing all only returns uids; the app sends
 * them back with friend/recommend to invite them.
 */
import type { InviteCandidatesReply, JoiningPreview } from '../../../src/pages/friend/recommend/friendRecommend.dto'
import { groupMembers } from '../../data/groups'
import { ownGroup } from '../../groups/access'
import { BulkJoinJobs } from '../../groups/joining/bulkJoinJobs'
import { classifyFriends, previewJoining } from '../../groups/joining/friends'
import { inviteFriends, startBulkJoin } from '../../groups/joining/inviteFriends'
import { allowanceOf, spendAllowance } from '../../members/allowances'
import { friendUids, pictureOf, signedFriends } from '../../members/contacts'
import { labelledFriendsOf, labelsByFriend, labelsOf } from '../../members/friendLabels'
import type { Call, Routes } from '../../routing'
import { idsIn, Refusal, signedIn, success, text, whole } from '../../routing'

function candidates(call: Call): InviteCandidatesReply {
  const { data } = call
  const { me, group } = ownGroup(call)
  const { page, ...reply } = signedFriends(call, me.uid, (friend) => {
    const { fuid, letter, remark, nickname } = friend
    return { fuid, letter, remark, nickname, avatar: pictureOf(friend) }
  })
  // Labels, quota and group members go out with the first page only; later pages bring just more
  // friends.
  if (page > 1)
    return reply

  // A set, since each friend is looked up in it.
  const members = new Set(data.rows(groupMembers, { gid: group.id }).map(({ uid }) => uid))
  return {
    ...reply,
    title: '邀请好友进群',
    labels: labelsOf(data, me),
    friend_labels_map: labelsByFriend(data, me.uid),
    select_all_quota: allowanceOf(data, me, 'groups'),
    in_group_fuids: friendUids(data, me.uid).filter(fuid => members.has(fuid)),
  }
}

export const routes: Routes = {
  'friend/recommend_candidates': candidates,

  'friend/recommend_select_all'(call) {
    const { me, group } = ownGroup(call)
    const { data } = call
    // Spent before the choice is made, so the quota in the reply already includes this use. A
    // choice that turns out empty has used it up as well.
    spendAllowance(data, me, 'groups')
    const label = whole(call.params.label_id)
    // Label 0 stands for all friends. A label that no friend carries gives an empty choice, not a
    // refusal.
    const chosen = label ? labelledFriendsOf(data, me.uid).filter(row => row.label === label).map(({ fuid }) => fuid) : friendUids(data, me.uid)
    // Takes only the free and paid friends; those that classifyFriends puts in atLimit are not
    // chosen.
    const { free, paid } = classifyFriends(data, me, group, chosen)
    const uids = [...free, ...paid].map(({ uid }) => uid)
    return success(`已为您选中 ${uids.length} 位好友`, { meta: { quota: allowanceOf(data, me, 'groups'), uids } })
  },

  'friend/recommend_preview'(call): JoiningPreview {
    const { me, group } = ownGroup(call)
    return previewJoining(call.data, me, group, idsIn(call.params.uids))
  },

  'friend/recommend'(call) {
    const { me, group } = ownGroup(call)
    const uids = idsIn(call.params.uids)
    // Needs the explicit confirmation as well as at least one uid, so an incomplete request
    // invites nobody.
    if (text(call.params.dorecommend) !== 'true' || !uids.length)
      throw new Refusal('请先选择要邀请的好友')
    if (!group.allowjoin)
      throw new Refusal('该群暂不允许加入')
    return whole(call.params.force_auto_join) ? startBulkJoin(call, me, group, uids) : inviteFriends(call, me, group, uids)
  },

  'friend/recommend_pull_progress'(call) {
    // The uid is passed along with the key, so the search is tied to the member who asks.
    const job = call.use(BulkJoinJobs).find(text(call.params.batch_key), signedIn(call).uid)
    // After a restart of the server the job is gone.
    if (!job)
      return { state: 'timeout' }
    return job.isDone ? { state: 'done', summary: job.summary } : { state: 'running' }
  },
}

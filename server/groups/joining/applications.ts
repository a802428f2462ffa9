/*
 * Carries a membership application from waiting (status 0) to accepted (1) or refused (2).
 * Applying writes the row and alerts the managers; deciding takes up a waiting row and either
 * closes it or hands the applicant to `joinGroup` with the stored inviter.
 */
import type { Data } from '../../base/database'
import { now } from '../../base/dates'
import type { Group } from '../../data/groups'
import { findGroupMember, groupApplications, managersOf } from '../../data/groups'
import type { Member } from '../../data/members'
import { findMember } from '../../data/members'
import { Refusal } from '../../routing'
import { isFull, mayJoinMore } from '../groupLimits'
import type { Invitation } from './invitations'
import { joinGroup } from './joinGroup'

export function applyToGroup(data: Data, group: Group, { uid }: Member, content: string, invitation: Invitation) {
  const pair = { gid: group.id, uid }
  // Has to be read before the write below, which sets the status to 0 and would make every
  // application look like a pending one.
  const isNew = !data.find(groupApplications, { ...pair, status: 0 })
  const application = { content, ...invitation, status: 0, remark: '', addtime: now() }
  // An earlier row of the pair is reused, so a refused application reopens with its remark
  // cleared.
  if (!data.change(groupApplications, pair, application))
    data.add(groupApplications, { ...pair, ...application })
  // Managers are notified once, not again when the member edits a pending application.
  if (isNew)
    managersOf(data, group).forEach(manager => data.push(manager, { type: 'groupapplys', gid: group.id, uid }))
}

/**
 * A second decision finds no waiting row and is refused. When the group is full or the applicant
 * at the limit, the row stays waiting and can be decided later.
 */
export function decideApplication(data: Data, group: Group, uid: number, agreed: boolean, remark: string) {
  const application = data.find(groupApplications, { gid: group.id, uid, status: 0 })
  const applicant = findMember(data, uid)
  if (!application || !applicant)
    throw new Refusal('该申请已被处理')
  const { inviter, invite_source } = application
  if (!agreed)
    data.change(groupApplications, { id: application.id }, { status: 2, remark })
  else if (findGroupMember(data, group.id, uid))
    data.change(groupApplications, { id: application.id }, { status: 1 })
  else if (isFull(data, group))
    throw new Refusal('该群人数已满')
  else if (!mayJoinMore(data, applicant))
    throw new Refusal('该用户加入的群组已达上限')
  else
    joinGroup(data, group, applicant, { inviter, invite_source })
}

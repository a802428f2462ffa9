import type { InviteSource } from '../../../src/core/groups/groups.dto'
import { STORED_ORIGIN } from '../../base/addresses'
import type { Data } from '../../base/database'
import { openConversation } from '../../chat/conversations'
import { linkCard } from '../../chat/linkCards'
import { sendMessage } from '../../chat/messages'
import type { Group } from '../../data/groups'
import { findGroupMember } from '../../data/groups'
import type { Member } from '../../data/members'
import type { Call } from '../../routing'
import { whole } from '../../routing'

export interface Invitation {
  /** uid of the member who is credited, 0 for nobody */
  inviter: number
  invite_source: InviteSource
}

/** Reads the inviter from a link. Anybody can forge the uid in it, so only members of the group are accepted. */
export function readInvitation({ data, params }: Call, { id }: Group): Invitation {
  return {
    inviter: findGroupMember(data, id, whole(params.invite_uid))?.uid ?? 0,
    invite_source: params.invite_source === 'scan' ? 'scan' : 'link',
  }
}

/** A link to the group's page that credits its sender as the inviter. */
export const invitationLink = (gid: number, uid: number) => `${STORED_ORIGIN}/?fromuid=${uid}#/page-group/detail?gid=${gid}&fromuid=${uid}&invite_uid=${uid}`

/** Sends each friend a card with a link to the group. */
export function sendInvitations(data: Data, me: Member, { id, name, description, pic }: Group, friends: Member[]) {
  const card = linkCard({ url: invitationLink(id, me.uid), title: name, desc: description, cover: pic, force_group_card: 1 }, me)
  friends.forEach(({ uid }) => sendMessage(data, openConversation(data, me, 'normal', uid), card))
}

import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { reconcileContactsAfterServerSuccess } from './contactsReconcile'

interface NewFriend {
  uid: number
  isFriend: boolean
  /** The other member wants to approve friend requests. */
  needsApproval: boolean
}

/** Adds a friend, or opens the friend request page if approval is needed. Returns whether the friend was added. */
export async function makeFriend({ uid, isFriend, needsApproval }: NewFriend): Promise<boolean> {
  if (isFriend) {
    core.toast('对方已经是好友')
    return false
  }
  const reply = needsApproval ? undefined : await core.get<ServerReply | null>('member/makefriend', { uid })
  if (!reply?.type) {
    core.navito('friend/apply', { uid })
    return false
  }
  const isAdded: boolean = core.isSuccess(reply)
  core.toast(String(reply.message ?? ''), isAdded ? undefined : reply.redirect, reply.type)
  if (isAdded)
    reconcileContactsAfterServerSuccess('friend-add')
  return isAdded
}

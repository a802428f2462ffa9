import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { reconcileContactsAfterServerSuccess } from './contactsReconcile'

interface Stranger {
  uid: number
  isFriend: boolean
  /** wants an application first */
  asksFirst: boolean
}

/** Adds a friend, or opens the application where one is wanted. True when the two are friends now. */
export async function makeFriend({ uid, isFriend, asksFirst }: Stranger): Promise<boolean> {
  if (isFriend) {
    core.toast('对方已经是好友')
    return false
  }
  const reply = asksFirst ? undefined : await core.get<ServerReply | null>('member/makefriend', { uid })
  if (!reply?.type) {
    core.navito('friend/apply', { uid })
    return false
  }
  const isDone: boolean = core.isSuccess(reply)
  core.toast(String(reply.message ?? ''), isDone ? undefined : reply.redirect, reply.type)
  if (isDone)
    reconcileContactsAfterServerSuccess('friend-add')
  return isDone
}

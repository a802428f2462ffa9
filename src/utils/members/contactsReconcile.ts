import { friendsChanged } from '@/core/friends'

/** Updates all lists of friends. Call this after the server has confirmed a change of a friendship. */
export function reconcileContactsAfterServerSuccess(reason: 'friend-add' | 'friend-accept' | 'friend-delete' | 'friend-remark' | 'friend-block' | 'friend-unblock') {
  friendsChanged({ reason })
}

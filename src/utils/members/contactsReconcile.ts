import { friendsChanged } from '@/core/friends'

/** To be called once the server has confirmed a change of a friendship; every list of friends is brought up to date then. */
export function reconcileContactsAfterServerSuccess(reason: 'friend-add' | 'friend-accept' | 'friend-delete' | 'friend-remark' | 'friend-block' | 'friend-unblock') {
  friendsChanged({ reason })
}

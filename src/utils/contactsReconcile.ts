import { core } from '@/core'
import { emit } from '@/platform/events'

/** To be called once the server has confirmed a change of a friendship; every list of friends is brought up to date then. */
export function reconcileContactsAfterServerSuccess(reason: 'friend-add' | 'friend-accept' | 'friend-delete' | 'friend-remark' | 'friend-block' | 'friend-unblock') {
  core.cacheremove(`CoreFriends${core.userinfo.uid}`)
  core.invalidateFriendRequest()
  emit('SyncFriendList', { reason })
}

import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import { emit } from '@/platform/events'
import { onShow, usePage } from '@/platform/pages'

/** Somebody who asks to be a friend, or has become one. */
export interface NewFriend {
  uid: number
  avatar: string
  nickname: string
  note: string
  /** 1 added, 0 refused, anything else still open */
  fstatus?: number
}

/** The reply of "friend/news". */
export interface FriendNews {
  title: string
  newfriends: NewFriend[]
  /** the member's public number: what it is called, and the number */
  showuid: { title: string, id: string | number }
  /** how many requests have been seen only now */
  revote: number
}

export function useNews() {
  const page = usePage()
  const data = shallowRef<FriendNews>({ title: '新的朋友', newfriends: [], showuid: { title: '', id: '' }, revote: 0 })
  const loaded = ref(false)
  const failed = ref(false)

  async function initData() {
    failed.value = false
    try {
      const reply = await core.get<FriendNews>('friend/news')
      if (core.isServerReply(reply)) {
        core.report(reply, true)
        return
      }
      data.value = reply
      loaded.value = true
      page.setTitle(reply.title)
      if (reply.revote > 0)
        emit('PEviewfriend', { total: reply.revote })
    }
    catch {
      failed.value = true
    }
  }

  onShow(initData)
  return { data, loaded, failed, initData }
}

import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { GroupMember, GroupMemberList } from '@/core/groups/groups.dto'
import type { PostForm } from './useForm'

/** The member of the group who alone may open the packet, if the sender chooses one. */
export function useClaimer({ chat, form }: PostForm) {
  const nickname = ref('')
  const members = shallowRef<GroupMember[]>([])
  const picking = ref(false)

  async function showUserPicker() {
    if (!members.value.length) {
      const reply = await core.ask<GroupMemberList>('group/members', { gid: chat.cid, fp: 'picker', refresh: 1 }, { mask: true, stay: true })
      if (!reply)
        return
      members.value = reply.members
    }
    picking.value = true
  }

  function doCheckUser(user: GroupMember) {
    form.touid = user.uid
    nickname.value = user.nickname
    form.remark = `仅限${user.nickname}领取`
    picking.value = false
  }

  function doCancel() {
    form.touid = 0
    nickname.value = ''
    picking.value = false
  }

  return { nickname, members, picking, showUserPicker, doCheckUser, doCancel }
}

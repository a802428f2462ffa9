/*
 * Lets a signed-in member pick friends and start a chat with them. Opening the page loads the
 * friend list and the creation terms side by side; the terms may send the member on to another
 * page or ask for their position. The chosen uids are kept in order and checked on submission: one
 * friend leads to a direct chat, two or more to a new group. The creation request goes through
 * postOnce, which is given the means to find the group in the member's own list.
 */
import { computed, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { FriendListSnapshot } from '@/core/friends'
import { inPlace } from '@/core/openModes'
import { friendsKey } from '@/core/storageKeys'
import { onLoad, onPullDownRefresh, usePage } from '@/platform/pages'
import { regroupByLetter } from '@/utils/members/contactLetters'
import { postOnce } from '@/utils/requests/postOnce'
import type { GroupDetailReply } from '../detail/groupDetail.dto'
import type { MyGroupsReply } from '../mine/ownGroups.dto'
import type { GroupCreateData } from './groupCreate.dto'

export const MAX_MEMBERS = 50

/**
 * Yields undefined when the lookup is refused, so one unreadable group doesn't make the whole list
 * fail.
 */
async function founderOf(gid: number): Promise<number | undefined> {
  const reply = await core.get<GroupDetailReply>('group/detail', { gid }, { quiet: true })
  return core.isServerReply(reply) ? undefined : reply.group.uid
}

/** The member's groups. The list doesn't name their founders, so those after `after` are looked up. */
async function joinedGroups(after = Infinity): Promise<{ id: number, founder?: number }[] | undefined> {
  // With the default of Infinity no id is greater, so founders cost no requests. With after = 40,
  // group 41 is looked up by its own detail request, while group 40 comes back without a founder.
  // A refused list gives undefined, which differs from an empty list.
  const reply = await core.get<MyGroupsReply>('group/mine', {}, { quiet: true })
  if (!core.isServerReply(reply))
    return Promise.all(reply.groups.map(async ({ id }) => ({ id, founder: id > after ? await founderOf(id) : undefined })))
}

/** Creates a group with friends chosen from a list. */
export function useCreating() {
  const page = usePage()
  const data = shallowRef<GroupCreateData>({ title: '创建群组', pricetext: '', agreement: '', getpos: false })
  const friends = shallowRef<FriendListSnapshot>()
  const failed = ref(false)
  /** in the order in which they were chosen */
  const uids = ref<number[]>([])
  const { busy: creating, runExclusive } = useBusy()
  let position = ''

  // Blocked friends are left out in either direction, whether the member blocked them or was
  // blocked. Before the list arrives this is computed from an empty one.
  const groups = computed(() => regroupByLetter((friends.value?.list ?? []).map(({ letter = '', list }) => ({
    letter,
    list: list.filter(friend => !friend.is_blocked && !friend.blocked_me),
  }))))

  async function loadFriends() {
    failed.value = false
    // A failed request has been reported; keep the previous list.
    friends.value = await core.initFriends() ?? friends.value
    // Counts as failed only when there is no list to show at all: a refresh that fails after a
    // good load keeps the old friends and no error state.
    failed.value = !friends.value
  }

  async function initData() {
    const reply = await core.ask<GroupCreateData>('group/save', { mode: 'friend' })
    if (!reply)
      return
    data.value = reply
    page.setTitle(reply.title)
    // A paid group is created on the page with the full profile.
    if (reply.pricetext && page.isOnTop())
      core.navito('group/post')
    else if (reply.getpos)
      await locate()
  }

  async function locate() {
    const place = await core.getpos()
    // A position of lat 30 and lng 120 becomes "30,120". Without one the text is empty, and the
    // group can still be submitted.
    position = place ? `${place.lat},${place.lng}` : ''
  }

  onLoad(() => {
    if (!core.userinfo.uid) {
      core.toast('请先登录', 'login')
      return
    }
    // This has to precede loadFriends, so that the load can't pick up an entry stored earlier
    // under this key.
    core.cacheremove(friendsKey(core.userinfo.uid))
    void loadFriends()
    void initData()
  })
  onPullDownRefresh(loadFriends)

  // Toggles a friend. The check for an existing choice comes first, so with 50 chosen a friend can
  // still be removed, while a 51st is refused with a toast.
  function doGroupCatch(uid: number) {
    if (uids.value.includes(uid))
      uids.value = uids.value.filter(other => other !== uid)
    else if (uids.value.length < MAX_MEMBERS)
      uids.value = [...uids.value, uid]
    else
      core.toast(`创建时最多可选${MAX_MEMBERS}人`)
  }

  const doCreateGroup = () => runExclusive(async () => {
    const [first, ...more] = uids.value
    if (!first) {
      core.toast('请选择要群聊的好友')
      return
    }
    // A single friend needs no group, so the direct chat opens and nothing is created.
    if (!more.length) {
      core.navito('dialog/index', { type: 'normal', cid: first }, inPlace)
      return
    }
    const { message, redirect, type } = await postOnce('group/createByUids', { createsubmit: 'true', uids: uids.value, position }, {
      list: joinedGroups,
      // Groups whose founder wasn't looked up or couldn't be read have undefined here and don't
      // match a signed-in member.
      isOwn: ({ founder }) => founder === core.userinfo.uid,
      // Has the same fields as the server's answer, so the toast below treats a group found in the
      // list like one confirmed by the reply.
      answer: ({ id }) => ({ type: 'success', message: '创建成功', redirect: `dialog/index?cid=${id}&type=group` }),
    }, { mask: true })
    core.toast(String(message ?? ''), redirect, type)
  })

  return { data, friends, groups, failed, uids, creating, loadFriends, doGroupCatch, doCreateGroup }
}

/*
 * Provides the conversations to send to as three lists of one common shape, with a search and a
 * title for the page. Recent conversations can come from the home page's cache or the server;
 * friends and groups are loaded when their view is first opened. Loaders replace a list as a
 * whole, and the filtered lists follow from it, the view and the keyword. A list that is undefined
 * hasn't been loaded, which differs from an empty one.
 */
import { computed, proxyRefs, ref, shallowRef, watch } from 'vue'
import { core } from '@/core'
import type { FriendRow } from '@/core/friends.dto'
import type { GroupInfo } from '@/core/groups/groups.dto'
import type { PostPlace } from '@/core/outbox'
import { friendsKey, groupsKey, homeSnapshotKey } from '@/core/storageKeys'
import { onPullDownRefresh } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { type DialogRow, isNotice } from '@/shared/chat'
import { regroupByLetter } from '@/utils/members/contactLetters'
import type { ShareReply } from './singleShare.dto'

type GroupRow = Pick<GroupInfo, 'id' | 'name' | 'pic'> & Partial<GroupInfo>
interface MyGroups { groups: GroupRow[] }

export type TargetView = 'dialog' | 'friend' | 'group'

/** A conversation to send to. */
export interface Target extends PostPlace {
  /** the texts that the search field filters by */
  words: string
}

const ofDialog = (row: DialogRow): Target => {
  const { cid, title, avatar, message } = row
  // The last message is searchable as well as the title.
  return { cid, type: row.type as Target['type'], title, avatar, words: `${message}${title}` }
}

/**
 * The remark takes precedence as the title, but the nickname can still be searched for.
 */
const ofFriend = ({ fuid, remark = '', nickname = '', avatar = '' }: FriendRow): Target =>
  ({ cid: fuid, type: 'normal', title: remark || nickname, avatar, words: `${remark}${nickname}` })

const ofGroup = ({ id, name, pic, description = '', notice = '', province = '', city = '', dist = '' }: GroupRow): Target =>
  ({ cid: id, type: 'group', title: name, avatar: pic, words: [name, description, notice, province, city, dist].join('') })

/** The conversations that a message can be sent to: recent ones, friends and groups. */
export function useTargets(mid: () => number) {
  const view = ref<TargetView>('dialog')
  const keyword = ref('')
  const title = ref('分享到...')
  const groupAvailable = ref(true)
  const dialogs = shallowRef<Target[]>()
  const friends = shallowRef<{ letter: string, list: Target[] }[]>()
  const groups = shallowRef<Target[]>()
  /** the current list couldn't be loaded and isn't cached */
  const failed = ref(false)

  function showDialogs(rows: DialogRow[]) {
    // Members can't write to the notice conversations.
    dialogs.value = rows.filter(row => !isNotice(row)).map(ofDialog)
  }

  /** Shows the conversations that the home page has cached. False when there are none. */
  function showCached(): boolean {
    const cached = storage.get<{ dialogs?: DialogRow[], switchs?: { group?: boolean } }>(homeSnapshotKey(core.userinfo.uid))
    if (!cached?.dialogs)
      return false
    showDialogs(cached.dialogs)
    // A cache without the switch hides groups, unlike a server reply, where an absent value
    // changes nothing.
    groupAvailable.value = !!cached.switchs?.group
    return true
  }

  async function loadDialogs() {
    const reply = await core.ask<ShareReply>('dialog/share', { mid: mid() })
    if (!reply)
      return
    showDialogs(reply.dialogs)
    title.value = reply.title || title.value
    groupAvailable.value = reply.groupAvailable ?? groupAvailable.value
  }

  async function loadFriends() {
    // Removed first, so that the friends can't be answered from this entry; this loader therefore
    // ignores whether fresh data was asked for.
    core.cacheremove(friendsKey(core.userinfo.uid))
    const cached = await core.initFriends()
    if (!cached)
      return
    // Friends are left out when either side has blocked the other, before the letters are grouped
    // again.
    const reachable = cached.list.map(({ letter = '', list }) => ({ letter, list: list.filter(friend => !friend.is_blocked && !friend.blocked_me) }))
    friends.value = regroupByLetter(reachable).map(({ letter, list }) => ({ letter, list: list.map(ofFriend) }))
  }

  // Pulling down passes no argument and so gets fresh groups, while opening the view passes false
  // and accepts the cache.
  async function loadGroups(fresh = true) {
    const key = groupsKey(core.userinfo.uid)
    const cached = fresh ? undefined : await core.cacheread<MyGroups>(key)
    const reply = cached ?? await core.ask<MyGroups>('group/mine', {}, { stay: true })
    if (!reply)
      return
    groups.value = reply.groups.map(ofGroup)
    // Written back only when the groups came from the server.
    if (!cached)
      void core.cacheset(key, reply)
  }

  const lists = { dialog: dialogs, friend: friends, group: groups }
  // Each loader leaves its list untouched when no reply comes, so a failed refresh keeps the old
  // rows.
  const loaders = { dialog: loadDialogs, friend: loadFriends, group: loadGroups }

  async function load(of: TargetView, fresh?: boolean) {
    failed.value = false
    try {
      await loaders[of](fresh)
    }
    finally {
      // A slow load of a view that was left meanwhile mustn't mark the current one as failed. An
      // older list that is still there doesn't count as a failure either.
      if (of === view.value)
        failed.value = !lists[of].value
    }
  }

  // Each list is loaded when it is first shown.
  watch(view, (now) => {
    // The watcher doesn't run for the initial view, so the page has to show or load the recent
    // conversations itself.
    failed.value = false
    if (!lists[now].value)
      void load(now, false)
  })
  onPullDownRefresh(() => load(view.value))

  // A friend is also found by the complete id: "12" finds friend 12 this way, but not friend 123.
  const matches = ({ words, cid, type }: Target) =>
    words.includes(keyword.value) || (view.value === 'friend' && type === 'normal' && String(cid) === keyword.value)
  const shown = computed(() => (view.value === 'group' ? groups : dialogs).value?.filter(matches))
  // Letters without a match are dropped, so no empty headings remain.
  const shownFriends = computed(() => friends.value?.map(({ letter, list }) => ({ letter, list: list.filter(matches) })).filter(({ list }) => list.length))

  // Unwrapping the refs lets the page assign `targets.view` directly and still trigger the
  // watcher.
  return proxyRefs({ view, keyword, title, groupAvailable, failed, dialogs, friends, shown, shownFriends, showCached, load })
}

export type Targets = ReturnType<typeof useTargets>

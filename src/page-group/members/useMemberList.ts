import { computed, ref, shallowRef } from 'vue'
import { useLatestRequest } from '@/composables/useLatestRequest'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { GroupMember, GroupMemberList } from '@/core/groups/groups.dto'
import { groupMembersKey } from '@/core/storageKeys'
import { useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh, onReachBottom, onShow, usePage } from '@/platform/pages'
import { positiveInteger } from '@/shared/positiveInteger'
import type { MemberInfoReply } from './groupMembers.dto'

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has applied to join a group. Only some servers send its id. */
    SRgroupapplys: { gid?: number }
  }
}

const PAGE_SIZE = 50
/** With fewer rows on the first page, the second one is loaded at once to fill the screen. */
const SHORT_PAGE = 25

const initialData: GroupMemberList & Required<Pick<GroupMemberList, 'group' | 'total'>> = {
  title: '群成员',
  groupname: '群组',
  group: { id: 0, uid: 0, ismanager: false, isfounder: false },
  members: [],
  newapplys: [],
  total: 0,
  has_more: 0,
  pagesize: PAGE_SIZE,
}

/** The paged list of a group's members, with the group's data and its applications. */
export function useMemberList() {
  const page = usePage()
  const gid = ref(0)
  /** the latest reply without its rows, which are in `list` */
  const data = shallowRef(initialData)
  const loaded = ref(false)
  /** a new member has joined who is missing from the list */
  let isOutdated = false
  /** the cached first page, until it is shown */
  let stored: GroupMemberList | undefined
  const requests = useLatestRequest()

  const cacheName = () => groupMembersKey(gid.value)
  const invalidateMembersCache = () => core.cacheremove(cacheName())

  const list = usePagedList({ fetch, key: (member: GroupMember) => member.uid })

  function applyReply(reply: GroupMemberList) {
    const { title, groupname } = data.value
    data.value = {
      ...data.value,
      ...reply,
      title: reply.title || title,
      groupname: reply.groupname || groupname,
      newapplys: reply.newapplys.filter(({ status }) => status === 0),
      members: [],
    }
    page.setTitle(data.value.title)
  }

  /** Undefined when a newer request was sent meanwhile. */
  async function ask(params: object, quiet = false) {
    const isLatest = requests.begin()
    const reply = await core.get<GroupMemberList>('group/members', { gid: gid.value, fp: 'picker', pagesize: PAGE_SIZE, ...params }, { quiet })
    return isLatest() ? reply : undefined
  }

  async function fetch(number: number) {
    const copy = stored
    stored = undefined
    const reply = copy ?? await ask({ refresh: 1, ...number > 1 && { page: number } })
    if (!reply)
      return
    if (core.isServerReply(reply)) {
      core.report(reply, true)
      return
    }
    applyReply(reply)
    loaded.value = true
    if (number === 1 && !copy)
      void core.cacheset(cacheName(), reply)
    return { rows: reply.members, more: reply.has_more === 1 }
  }

  async function initData() {
    const copy = await core.cacheread<GroupMemberList>(cacheName())
    if (copy && copy.pagesize === PAGE_SIZE && 'display_total' in copy) {
      stored = copy
      await list.refresh()
    }
    // The cached reply lacks newer applications.
    await list.refresh()
    await fillScreen()
  }

  async function fillScreen() {
    if (list.rows.value.length && list.rows.value.length < SHORT_PAGE)
      await list.loadMore()
  }

  /** Reloads the group's data and applications, but not the rows. */
  async function syncMeta() {
    if (list.loading.value)
      return
    const reply = await ask({}, true).catch(() => undefined)
    if (reply && !core.isServerReply(reply))
      applyReply(reply)
  }

  async function resetAndReload() {
    isOutdated = false
    invalidateMembersCache()
    await list.reset()
    await fillScreen()
  }

  onLoad((query) => {
    gid.value = positiveInteger(query.gid)
    if (gid.value)
      void initData()
    else
      core.toast('无效的群组信息', 'back')
  })
  onShow(() => {
    if (loaded.value)
      void (isOutdated ? resetAndReload() : syncMeta())
  })
  onPullDownRefresh(resetAndReload)
  onReachBottom(list.loadMore)
  useEvent('SRgroupapplys', ({ gid: where = gid.value }) => where === gid.value && syncMeta())

  /** Removes a member who has left the group. */
  function removeMemberRow(uid: number) {
    list.remove(uid)
    const { total, display_total } = data.value
    data.value = {
      ...data.value,
      total: Math.max(0, total - 1),
      ...display_total && { display_total: display_total - 1 },
    }
  }

  /** Updates the member's row with their current state from the server. */
  function mergeAuthoritativeMember(member: GroupMember): GroupMember {
    const { uid, status, ismanager, notalking } = member
    const row = list.rows.value.find(row => row.uid === uid)
    const merged = {
      ...member,
      ...row,
      status,
      ismanager,
      notalking,
      nickname: row?.nickname || member.nickname,
    }
    // Also called for members on later pages: a search that shows them reloads when the list changes.
    list.update(merged)
    return merged
  }

  /** The member's current state. Undefined when it isn't available; the viewer has been told why. */
  async function fetchMemberInfo(uid: number): Promise<GroupMember | undefined> {
    const reply = await core.ask<MemberInfoReply>('group/members', { op: 'memberinfo', gid: gid.value, uid })
    if (!reply)
      return
    if (reply.isfounder !== undefined)
      data.value = { ...data.value, group: { ...data.value.group, isfounder: reply.isfounder > 0 } }
    if (reply.not_member !== 1 && reply.member)
      return mergeAuthoritativeMember(reply.member)
    removeMemberRow(uid)
    core.toast('该成员已不在群内')
  }

  const totalCount = computed(() => data.value.total)
  const displayTotalCount = computed(() => {
    const shown = data.value.display_total ?? -1
    return shown >= 0 ? shown : totalCount.value
  })
  const memberTitleText = computed(() => displayTotalCount.value ? `群成员（${displayTotalCount.value}）` : '群成员')
  const remainCount = computed(() => Math.max(0, totalCount.value - list.rows.value.length))

  return {
    gid,
    data,
    list,
    loaded,
    memberTitleText,
    remainCount,
    markOutdated: () => { isOutdated = true },
    invalidateMembersCache,
    resetAndReload,
    syncMeta,
    removeMemberRow,
    fetchMemberInfo,
  }
}

export type MemberList = ReturnType<typeof useMemberList>

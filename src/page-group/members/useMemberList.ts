import { computed, ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { GroupMember, GroupMemberList } from '@/core/groups/groups.dto'
import { positiveInteger } from '@/shared/positiveInteger'
import { useEvent } from '@/platform/events'
import { onLoad, onPullDownRefresh, onReachBottom, onShow, usePage } from '@/platform/pages'
import { usePagedList } from '@/composables/usePagedList'
import type { MemberInfoReply } from './groupMembers.dto'

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody asks to come into a group; some servers say into which. */
    SRgroupapplys: { gid?: number }
  }
}

const pagesize = 50
/** A first page with fewer rows leaves the screen half empty. */
const SHORT_PAGE = 25

const beforeLoading: GroupMemberList = {
  title: '群成员',
  groupname: '群组',
  group: { id: 0, uid: 0, ismanager: false, isfounder: false },
  members: [],
  newapplys: [],
  total: 0,
  has_more: 0,
  pagesize,
}

/** The members of the group, page by page, and what the server says beside them. */
export function useMemberList() {
  const page = usePage()
  const gid = ref(0)
  /** everything but the rows, which `list` holds */
  const data = shallowRef(beforeLoading)
  const loaded = ref(false)
  /** somebody has come in who stands in no row yet */
  let membersDirty = false
  /** the copy of the last time, until it is shown */
  let stored: GroupMemberList | undefined
  let question = 0

  const cacheName = () => `CoreGroupMembers${gid.value}`
  const invalidateMembersCache = () => core.cacheremove(cacheName())

  const list = usePagedList({ fetch, key: (member: GroupMember) => member.uid })

  function take(reply: GroupMemberList) {
    const title = reply.title || data.value.title
    data.value = { ...reply, title, newapplys: reply.newapplys.filter(({ status }) => status === 0), members: [] }
    page.setTitle(data.value.title)
  }

  /** Nothing when a newer question was asked meanwhile. */
  async function ask(params: object, quiet = false) {
    const mine = ++question
    const reply = await core.get<GroupMemberList>('group/members', { gid: gid.value, fp: 'picker', pagesize, ...params }, { quiet })
    return mine === question ? reply : undefined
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
    take(reply)
    loaded.value = true
    if (number === 1 && !copy)
      void core.cacheset(cacheName(), reply)
    return { rows: reply.members, more: reply.has_more === 1 }
  }

  async function initData() {
    const copy = await core.cacheread<GroupMemberList>(cacheName())
    if (copy && copy.pagesize === pagesize && 'display_total' in copy) {
      stored = copy
      await list.refresh()
    }
    // The copy knows nothing of the applications that have come since.
    await list.refresh()
    if (list.rows.value.length && list.rows.value.length < SHORT_PAGE)
      await list.loadMore()
  }

  /** What stands around the rows, which stay as they are. */
  async function syncMeta() {
    if (list.loading.value)
      return
    const reply = await ask({}, true).catch(() => undefined)
    if (reply && !core.isServerReply(reply))
      take(reply)
  }

  function resetAndReload() {
    membersDirty = false
    invalidateMembersCache()
    return list.reset()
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
      void (membersDirty ? resetAndReload() : syncMeta())
  })
  onPullDownRefresh(resetAndReload)
  onReachBottom(list.loadMore)
  useEvent('SRgroupapplys', ({ gid: where = gid.value }) => where === gid.value && syncMeta())

  /** For a member who isn't in the group any more. */
  function removeMemberRow(uid: number) {
    list.remove(uid)
    const { total, display_total } = data.value
    data.value = {
      ...data.value,
      total: Math.max(0, total - 1),
      ...display_total && { display_total: display_total - 1 },
    }
  }

  /** The member's row with what the server says now. */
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
    // Also for somebody on a later page: a search that shows them asks anew when the list changes.
    list.update(merged)
    return merged
  }

  /** How somebody stands at this moment; nothing when that can't be said, which the viewer has been told. */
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
    const { display_total: shown = -1 } = data.value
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
    expectMembers: () => { membersDirty = true },
    invalidateMembersCache,
    resetAndReload,
    syncMeta,
    removeMemberRow,
    fetchMemberInfo,
  }
}

export type MemberList = ReturnType<typeof useMemberList>

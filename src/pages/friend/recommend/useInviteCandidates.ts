/*
 * Loads a group's invite candidates and filters them for display. The first reply fills the title,
 * labels, quota and the set of friends already in the group, while useFriendCandidates holds the
 * growing rows. The displayed list is computed from those rows, the filters and the joined set, so
 * a newly loaded page, a changed filter or a finished invitation updates it without another
 * request.
 */
import { computed, ref, shallowRef } from 'vue'
import { useFriendCandidates } from '@/composables/useFriendCandidates'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { usePage } from '@/platform/pages'
import { regroupByLetter } from '@/utils/members/contactLetters'
import type { FriendLabelChoice, InviteCandidate, InviteCandidatesReply, SelectAllQuota } from './friendRecommend.dto'

/** The letter of friends without one; sorted after "Z". */
const NO_LETTER = '{'

/**
 * Blank text counts as missing: a remark of two spaces and an empty nickname with fuid 12 give
 * "用户12".
 */
export const displayName = ({ remark, nickname, fuid }: InviteCandidate) => remark.trim() || nickname.trim() || `用户${fuid}`

/** Sorts by letter, then by uid. */
function compareCandidates(one: InviteCandidate, other: InviteCandidate): number {
  if (one.letter === other.letter)
    return one.fuid - other.fuid
  return one.letter < other.letter ? -1 : 1
}

/** The friends who can be invited, those who are in the group already, and the filters of the list. */
export function useInviteCandidates(gid: () => number) {
  const page = usePage()
  const title = ref('邀请好友进群')
  const isAnswered = ref(false)
  const joinedMap = shallowRef(new Set<number>())
  const labels = shallowRef<FriendLabelChoice[]>([])
  const friendLabelsMap = shallowRef<Record<string, number[]>>({})
  const selectAllQuota = ref<SelectAllQuota>({ remaining: 0, used: 0, max: 0 })

  const selectedLabelId = ref(0)
  const searchText = ref('')
  /** the search text after the member has stopped typing */
  const keyword = ref('')
  const hideJoined = ref(false)

  async function ask(params: object): Promise<InviteCandidatesReply | ServerReply> {
    const reply = await core.get<InviteCandidatesReply | ServerReply>('friend/recommend_candidates', { gid: gid(), ...params })
    // A server reply goes back unchanged, because the mapping below needs a candidate list to work
    // on.
    if (core.isServerReply(reply))
      return reply
    const answer = reply as InviteCandidatesReply
    // An empty letter is replaced as well as a missing one, so the comparison when sorting always
    // has a letter for both rows.
    return { ...answer, list: answer.list.map(row => ({ ...row, letter: row.letter || NO_LETTER })) }
  }

  const { rows, total, pages, load } = useFriendCandidates<InviteCandidate, InviteCandidatesReply>({
    name: 'GIRecCandidates',
    ask,
    onFirst(reply) {
      isAnswered.value = true
      title.value = reply.title || title.value
      page.setTitle(title.value)
      labels.value = reply.labels ?? []
      friendLabelsMap.value = reply.friend_labels_map ?? {}
      selectAllQuota.value = reply.select_all_quota ?? selectAllQuota.value
      joinedMap.value = new Set(reply.in_group_fuids)
    },
  })

  function hasLabel({ fuid }: InviteCandidate) {
    // Label 0 lets everyone through. With a label selected, a friend without an entry in the map
    // is hidden.
    return !selectedLabelId.value || friendLabelsMap.value[fuid]?.includes(selectedLabelId.value)
  }

  const displayFriends = computed(() => {
    const text = keyword.value.trim().toLowerCase()
    // The filter returns a new array, so the sort below reorders that copy and leaves the loaded
    // rows in their order.
    const shown = rows.value.filter(row => !(hideJoined.value && joinedMap.value.has(row.fuid))
      && hasLabel(row)
      && (!text || row.remark.toLowerCase().includes(text) || row.nickname.toLowerCase().includes(text)))
    return regroupByLetter([{ letter: '', list: shown.sort(compareCandidates) }])
  })

  const emptyText = computed(() => {
    if (keyword.value.trim())
      return '未找到匹配的好友'
    if (selectedLabelId.value)
      return hideJoined.value ? '该标签下的好友已全部进群' : '该标签下暂无好友'
    return hideJoined.value ? '好友已全部进群' : '暂无好友'
  })

  // Before the first reply both counts are 0 too; isAnswered keeps the list from being called
  // empty while it is still unknown.
  const hasNobody = computed(() => isAnswered.value && !total.value && !rows.value.length)
  // With 50 rows loaded of 120 this reads "已加载 50/120"; it is empty once loading has finished.
  const progressText = computed(() => isAnswered.value && !pages.finished.value && total.value > rows.value.length
    ? `已加载 ${rows.value.length}/${total.value} 位好友，正在继续加载…`
    : '')

  function markJoined(uids: number[]) {
    // The set is replaced because a shallowRef doesn't notice additions to the set it holds; the
    // displayed list would stay as it was.
    joinedMap.value = new Set([...joinedMap.value, ...uids])
  }

  const { failed, loadMore } = pages
  return { title, isAnswered, labels, selectAllQuota, selectedLabelId, searchText, keyword, hideJoined, joinedMap, displayFriends, emptyText, hasNobody, progressText, failed, load, loadMore, markJoined }
}

export type InviteCandidates = ReturnType<typeof useInviteCandidates>

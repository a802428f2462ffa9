/*
 * Keeps the selection for the invite page, changed by single toggles or by a server request that
 * selects everyone under a label. The request costs quota, so it is confirmed first and its answer
 * is checked against the label shown on arrival. The joined set and the quota belong to the
 * candidate list and are shared with it.
 */
import { computed, ref, watch } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import type { SelectAllQuota } from './friendRecommend.dto'
import type { InviteCandidates } from './useInviteCandidates'

interface SelectAllReply extends ServerReply {
  meta?: { quota?: SelectAllQuota, uids?: number[] }
}

/** The selected friends in the order of selection, including those that a filter hides. */
export function useSelection(gid: () => number, { joinedMap, selectAllQuota, selectedLabelId }: InviteCandidates) {
  const selectedUids = ref<number[]>([])
  const { busy: selectingAll, runExclusive } = useBusy()
  const selected = computed(() => new Set(selectedUids.value))

  // Another label starts with an empty selection, so hidden picks from the previous label aren't
  // invited along.
  watch(selectedLabelId, () => selectedUids.value = [])

  function toggle(uid: number) {
    if (joinedMap.value.has(uid))
      core.toast('对方已经进群')
    else
      selectedUids.value = selected.value.has(uid) ? selectedUids.value.filter(other => other !== uid) : [...selectedUids.value, uid]
  }

  function dropSelected(uids: number[]) {
    const dropped = new Set(uids)
    selectedUids.value = selectedUids.value.filter(uid => !dropped.has(uid))
  }

  const handleSelectAll = () => runExclusive(async () => {
    if (selectAllQuota.value.remaining <= 0) {
      core.toast('今日全选次数已用尽，请明天再试')
      return
    }
    if (!await core.confirm('本次将消耗 1 次全选配额（与"刷新群"共享每日次数）。继续吗？', '全选好友'))
      return
    // Remembered before the request, for take to compare with the label shown when the answer
    // arrives.
    const label = selectedLabelId.value
    take(await core.post<SelectAllReply>('friend/recommend_select_all', { gid: gid(), label_id: label }), label)
  })

  function take(reply: SelectAllReply, label: number) {
    if (!isRecord(reply)) {
      core.toast('全选失败，请稍后重试')
      return
    }
    const { type, message, meta } = reply
    // Updated before the checks below, since a failed or outdated answer can still carry a new
    // quota.
    selectAllQuota.value = meta?.quota ?? selectAllQuota.value
    if (type !== 'success') {
      core.toast(String(message || '全选失败'))
      return
    }
    // Compares values, so an answer for label 2 still applies after a switch to 3 and back to 2.
    if (label !== selectedLabelId.value) {
      core.toast('已切换标签，全选未生效')
      return
    }
    // Replaces earlier picks instead of adding to them, and leaves out those who are in the group
    // by now.
    selectedUids.value = (meta?.uids ?? []).filter(uid => !joinedMap.value.has(uid))
    core.toast(String(message || `已为您选中 ${selectedUids.value.length} 位好友`))
  }

  return { selectedUids, selected, selectingAll, toggle, dropSelected, handleSelectAll }
}

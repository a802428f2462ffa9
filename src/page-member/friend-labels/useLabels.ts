import { ref, shallowRef } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { vibrate } from '@/platform/device'
import { onShow, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { FriendLabel, FriendLabelsReply } from './friendLabels.dto'
import { isSystemLabel, labelName, NAME_STORAGE_KEY } from './label'

const idsOf = (labels: FriendLabel[]) => labels.map(({ id }) => id)

/** Restores an earlier order. Labels added since then go to the end. */
function inOrder(labels: FriendLabel[], ids: number[]): FriendLabel[] {
  const known = ids.flatMap(id => labels.find(label => label.id === id) ?? [])
  return [...known, ...labels.filter(({ id }) => !ids.includes(id))]
}

export function useLabels() {
  const page = usePage()
  const labels = shallowRef<FriendLabel[]>([])
  const loaded = ref(false)
  const failed = ref(false)
  const manageMode = ref(false)
  let orderSnapshot: number[] = []
  /** The list must not change while a label is dragged. */
  let dragging = false
  /** number of drags; a list requested before the latest one has an outdated order */
  let drags = 0

  async function loadList() {
    if (dragging)
      return
    failed.value = false
    const dragsBefore = drags
    try {
      const reply = await core.ask<FriendLabelsReply>('friendlabel/main')
      failed.value = !reply
      if (!reply)
        return
      if (dragsBefore !== drags)
        return
      labels.value = reply.labels
      loaded.value = true
      if (reply.title)
        page.setTitle(reply.title)
    }
    catch {
      failed.value = true
    }
  }
  onShow(loadList)

  function edit(label?: FriendLabel) {
    manageMode.value = false
    if (label)
      storage.set(NAME_STORAGE_KEY, label.name)
    core.navito('member/friend-label-edit', { labelId: label?.id ?? 0 })
  }

  async function onDelete(label: FriendLabel) {
    if (isSystemLabel(label)) {
      core.toast('该标签由系统维护，不可删除')
      return
    }
    if (!await core.confirm(`确定删除「${labelName(label)}」？成员不会被删除。`, '删除标签', { ask: true }))
      return
    const reply = await changeOrReload(core.post<ServerReply>('friendlabel/save', { action: 'delete', label_id: label.id }), loadList)
    if (!core.isSuccess(reply)) {
      core.report(reply)
      return
    }
    labels.value = labels.value.filter(({ id }) => id !== label.id)
    core.toast(String(reply.message || '已删除'), undefined, 'success')
    await loadList()
  }

  function dragStarted() {
    dragging = true
    drags++
    orderSnapshot = idsOf(labels.value)
    vibrate().catch(() => {})
  }

  async function dragEnded() {
    dragging = false
    const order = idsOf(labels.value).join()
    if (order !== orderSnapshot.join())
      await submitReorder(order, orderSnapshot)
    await loadList()
  }

  async function submitReorder(order_ids: string, before: number[]) {
    const reply = await core.post<ServerReply>('friendlabel/save', { action: 'reorder', order_ids })
    if (reply?.type === 'success')
      return
    labels.value = inOrder(labels.value, before)
    core.toast(String(reply?.message || '排序保存失败'), undefined, 'error')
  }

  return { labels, loaded, failed, manageMode, loadList, edit, onDelete, dragStarted, dragEnded }
}

import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showActionSheet, showModal } from '@/platform/ui'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import type { FollowLabel } from '../follow-labels/followLabels.dto'
import { MAX_LABEL_LENGTH } from '../follow-labels/limits'
import type { FollowRow } from './follow.dto'
import type { ShownRow } from './useFollows'

type Patch = (uid: number, changes: Partial<FollowRow>) => void

/** Returns the reply of a success, and shows anything else to the member. */
function accepted<Reply extends ServerReply>(reply: Reply | null): Reply | undefined {
  if (reply?.type === 'success')
    return reply
  core.toast(String(reply?.message || '操作失败'), reply?.redirect, reply?.type || 'error')
}

/** @shaped */
async function change<Reply extends ServerReply>(route: string, data: Record<string, unknown>): Promise<Reply | undefined> {
  return accepted(await core.post<Reply | null>(route, data, { failureText: '网络异常，请重试' }))
}

/** The menu of a row: changes the member's own name for somebody, and their label. */
export function useRowMenu(patch: Patch) {
  /** the row whose label is being changed */
  const labelled = shallowRef<ShownRow>()
  const labels = shallowRef<FollowLabel[]>()
  const labelsFailed = ref(false)
  const { busy: labelBusy, runExclusive } = useBusy()
  const post = idempotentPost(loadLabels)

  async function openMenu(row: ShownRow) {
    if (!row.is_following) {
      core.toast('关注后才能修改备注和标签')
      return
    }
    const choice = await showActionSheet(['修改备注昵称', '设置关注标签'])
    if (choice === 0)
      await editRemark(row)
    else if (choice === 1)
      await openLabels(row)
  }

  async function editRemark({ uid, remark: before }: ShownRow) {
    const { confirmed, text } = await showModal({ title: '修改备注昵称', editable: true, content: before, placeholder: '请输入备注名（留空清除）', maxlength: 30 })
    if (!confirmed)
      return
    const reply = await change<ServerReply & { remark?: string }>('follow/setRemark', { fuid: uid, remark: text.trim() })
    if (!reply)
      return
    patch(uid, { remark: reply.remark ?? text.trim() })
    core.toast(String(reply.message || '已保存'), undefined, 'success')
  }

  async function openLabels(row: ShownRow) {
    labelled.value = row
    labels.value = undefined
    await loadLabels()
  }

  async function loadLabels() {
    labelsFailed.value = false
    const reply = await core.ask<{ labels: FollowLabel[] }>('followlabel/labels', {}, { stay: true }).catch(() => undefined)
    labelsFailed.value = !reply
    labels.value = reply?.labels
  }

  function closeLabels() {
    if (!labelBusy.value)
      labelled.value = undefined
  }

  function labelChosen(uid: number, { id, name }: FollowLabel, text = '已设置标签') {
    patch(uid, { label_id: id, label_name: id ? name : '' })
    labelled.value = undefined
    core.toast(text, undefined, 'success')
  }

  /** An id of 0 removes the label. */
  const assignLabel = (label: FollowLabel) => runExclusive(async () => {
    const uid = labelled.value?.uid
    if (uid && await change('followlabel/assign', { label_id: label.id, target_uid: uid }))
      labelChosen(uid, label, label.id ? undefined : '已移除标签')
  })

  const createLabel = () => runExclusive(async () => {
    const uid = labelled.value?.uid
    const { confirmed, text } = await showModal({ title: '新建关注标签', editable: true, placeholder: '请输入标签名称', maxlength: MAX_LABEL_LENGTH })
    const name = text.trim()
    if (!uid || !confirmed)
      return
    if (!name) {
      core.toast('请输入标签名称')
      return
    }
    const reply = accepted(await post<ServerReply & { data?: { id: number } }>('followlabel/save', { action: 'create', name, target_uids: String(uid) }))
    if (reply)
      labelChosen(uid, { id: reply.data?.id ?? 0, name })
  })

  return { labelled, labels, labelsFailed, labelBusy, openMenu, loadLabels, closeLabels, assignLabel, createLabel }
}

export type RowMenu = ReturnType<typeof useRowMenu>

/*
 * Takes a manager from the menu through a confirmation or a reason to the decision, then updates
 * the shared member list on the spot. After a success the application disappears, and an accepted
 * applicant becomes a member row and raises the totals. Any other reply calls syncMeta instead.
 */
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { showActionSheet, showModal } from '@/platform/ui'
import { changeOrReload } from '@/utils/requests/changeOrReload'
import type { MemberList } from './useMemberList'

/** Accepts or rejects applications. They are looked up by uid, because the list may change while a manager decides. */
export function useApplications({ gid, data, list, markOutdated, syncMeta }: MemberList) {
  const find = (uid: number) => data.value.newapplys.find(apply => apply.uid === uid)

  async function doAudit(uid: number) {
    const choice = await showActionSheet(['同 意', '拒 绝'])
    if (choice === 0)
      await doAgree(uid)
    else if (choice === 1)
      await doRefused(uid)
  }

  async function doAgree(uid: number) {
    if (await core.confirm('是否确定同意该用户进群？', '同意进群'))
      await decide(uid, 1, '')
  }

  async function doRefused(uid: number) {
    // The field starts with the application's existing remark, if it is still listed.
    const { confirmed, text } = await showModal({ title: '拒绝入群申请', editable: true, content: find(uid)?.remark, placeholder: '请输入拒绝的原因', confirmText: '拒绝' })
    if (confirmed)
      await decide(uid, 2, text)
  }

  async function decide(uid: number, status: 1 | 2, remark: string) {
    // Read before the request, because the name and avatar are needed afterwards, when the
    // application may be gone from the list.
    const apply = find(uid)
    const { message, redirect, type } = await changeOrReload(core.post<ServerReply>('group/members', { gid: gid.value, uid, remark, status, auditsubmit: 'true' }, { mask: true }), list.reload)
    const isDone = type === 'success'
    if (isDone) {
      data.value = { ...data.value, newapplys: data.value.newapplys.filter(apply => apply.uid !== uid) }
      emit('groupApply', { ...apply, uid, status })
    }
    // Without `apply` there is no name or avatar for a row, so the rows and totals stay as they
    // are.
    if (isDone && status === 1 && apply) {
      // An existing row with this uid is dropped first, so the member isn't listed twice.
      list.rows.value = [...list.rows.value.filter(member => member.uid !== uid), { uid, nickname: apply.nickname, avatar: apply.avatar, status: 1, ismanager: 0, notalking: 0, cid: gid.value }]
      // A `display_total` of 4 becomes 5, but an empty one or 0 is left alone.
      data.value = { ...data.value, total: data.value.total + 1, ...data.value.display_total && { display_total: data.value.display_total + 1 } }
      markOutdated()
    }
    // Another manager may have decided already.
    if (!isDone)
      void syncMeta()
    core.toast(String(message ?? ''), isDone ? undefined : redirect, type)
  }

  return { doAudit }
}

/*
 * Lists screenshots by status and sends the advertiser's decision on each. `approve` and `reject`
 * first ask in a dialog, then both go through submitAudit, which posts the decision, shows the
 * reply's message and refreshes the list. `auditingId` holds the order in progress and locks out a
 * second decision until the call has ended.
 */
import { ref, watch } from 'vue'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { showModal } from '@/platform/ui'
import { nestedPayloadOf } from '@/utils/requests/replyPayload'
import type { AddRewardOrder, ReviewPage } from '../advertiser.dto'
import { useRecordList } from '../useRecordList'

const tabs = [{ key: 1, name: '待审核' }, { key: 2, name: '已发放' }, { key: 3, name: '已驳回' }]

/** The advertiser reviews screenshots of members who have added them in WeChat. */
export function useReview() {
  const activeStatus = ref(1)
  // The filter is a function, so it reads the status at the time it is called.
  const { page, list } = useRecordList<AddRewardOrder, ReviewPage>('advertiser.addRewardReviewList', reply => nestedPayloadOf<ReviewPage>(reply), { filter: () => ({ status: activeStatus.value, pagesize: 20 }) })
  const auditingId = ref(0)

  watch(activeStatus, () => list.reset())

  async function submitAudit(order_id: number, audit_action: 'approve' | 'reject', reason: string) {
    // Tested again although the callers did so, because another audit may have started while their
    // dialog was open.
    if (auditingId.value)
      return
    auditingId.value = order_id
    try {
      const reply = await core.post<ServerReply>('advertiser.addRewardAudit', { order_id, audit_action, reason })
      core.toast(String(reply.message || '操作失败，请重试'))
      // Not awaited, so the lock is released without waiting for the list.
      void list.refresh()
    }
    finally {
      auditingId.value = 0
    }
  }

  async function approve({ id, reward, reward_text }: AddRewardOrder) {
    if (!auditingId.value && await core.confirm(`通过后将立即向该用户发放 ${reward_text || reward} 流量券奖励，确认？`, '确认通过'))
      await submitAudit(id, 'approve', '')
  }

  async function reject({ id }: AddRewardOrder) {
    if (auditingId.value)
      return
    const { confirmed, text } = await showModal({ title: '驳回截图', editable: true, placeholder: '驳回原因（可不填）', maxlength: 200 })
    // The reason may be empty; cancelling sends nothing.
    if (confirmed)
      await submitAudit(id, 'reject', text.trim())
  }

  return { tabs, activeStatus, page, list, auditingId, approve, reject }
}

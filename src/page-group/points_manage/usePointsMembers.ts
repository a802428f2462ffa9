/*
 * Lists the members with their points, page by page, and runs the form that adds or deducts
 * points. The form works on a copy of the chosen row, so the list stays unchanged until the server
 * has accepted the change and the list is refreshed.
 */
import { reactive, ref } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'
import { toInteger } from '@/shared/values'
import { idempotentPost } from '@/utils/requests/idempotentPost'
import { sameAsNow } from '@/utils/sameAsNow'
import type { PointsMember, PointsMembersReply } from '../points/points.dto'
import { successOf, type PointsAnswer } from '../points/pointsReply'

const PAGE_SIZE = 15

/** A group's members with their points, which managers can add or deduct. */
export function usePointsMembers(gid: () => number) {
  const searchText = ref('')
  // The keyword in use. It differs from `searchText` while the manager types, so that loading
  // further pages continues the same search.
  let keyword = ''

  const list = usePagedList<PointsMember>({
    async fetch(page) {
      const reply = successOf(await core.post<PointsAnswer<PointsMembersReply>>('group/memberpoints', { gid: gid(), page, pageSize: PAGE_SIZE, keyword }, { requestid: newId() }))
      return reply && { rows: reply.list, total: reply.total || undefined }
    },
    key: ({ uid }) => uid,
  })

  function search() {
    keyword = searchText.value.trim()
    return list.reset()
  }

  const isAdjusting = ref(false)
  const adjustForm = reactive({ uid: 0, nickname: '', type: 'add' as 'add' | 'sub', amount: '', remark: '', currentPoints: 0 })
  const { busy, runExclusive } = useBusy()
  const post = idempotentPost(async () => {
    await list.refresh()
    // Brings the balance in the open form up to date, since the check for deductions relies on it.
    // If the member isn't among the loaded rows, the earlier value stays.
    adjustForm.currentPoints = list.rows.value.find(({ uid }) => uid === adjustForm.uid)?.points ?? adjustForm.currentPoints
  })

  function adjust({ uid, nickname, points }: PointsMember, type: 'add' | 'sub') {
    // Amount and remark start empty, so nothing carries over from the member adjusted before.
    Object.assign(adjustForm, { uid, nickname, type, amount: '', remark: '', currentPoints: points })
    isAdjusting.value = true
  }

  const submitAdjust = () => runExclusive(async () => {
    const amount = toInteger(adjustForm.amount)
    if (amount <= 0) {
      core.toast('请输入有效分值')
      return
    }
    // With 30 points, deducting 30 is accepted and leaves 0, while 31 is refused before anything
    // is sent.
    if (adjustForm.type === 'sub' && amount > adjustForm.currentPoints) {
      core.toast('积分不足')
      return
    }
    const isUntouched = sameAsNow(() => [adjustForm.uid, adjustForm.type, adjustForm.amount, adjustForm.remark])
    const change = { cid: gid(), uid: adjustForm.uid, type: adjustForm.type, amount }
    // `change` is spread last, so that the parsed number replaces the entered text as `amount`.
    if (!successOf(await post<ServerReply>('group/updatepoints', { ...adjustForm, ...change }, {}, change)))
      return
    core.toast('操作成功')
    // If the form was edited during the request, it stays open with the new input.
    if (isUntouched())
      isAdjusting.value = false
    await list.refresh()
  })

  const openLog = ({ uid, nickname, points, avatar }: PointsMember) =>
    core.navito('group/points_detail', { uid, nickname, points, avatar: encodeURIComponent(avatar), gid: gid() })

  return { searchText, list, search, isAdjusting, adjustForm, busy, adjust, submitAdjust, openLog }
}

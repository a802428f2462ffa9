/*
 * Holds the input for a complaint about one task and files it. `open` sets the task and clears the
 * input, `submit` checks it, and `file` sends it, closes the form and passes a changed copy of the
 * task to `update`. The caller has to put that copy in place of the old task, which isn't modified
 * here.
 */
import { ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import type { ServerReply } from '@/core/reply.dto'
import { complaintReasons, isDisputed, OTHER_REASON, taskStates } from '@/shared/recommendationTasks'
import { formatDateTime } from '@/utils/texts/dateText'
import { isRefusal } from '../planReply'
import type { Complaint } from '../recommend.dto'
import { complaintTime, type Task } from '../task'

/** The complaint about a task: a form to file one, or the one that was filed. */
export function useComplaint(update: (task: Task) => void) {
  const task = shallowRef<Task>()
  const reason = ref(0)
  const words = ref('')
  const { busy, runExclusive } = useBusy()

  function open(about: Task) {
    if (!about.id)
      return core.toast('任务信息有误，无法投诉')
    task.value = about
    reason.value = 0
    words.value = ''
  }

  const close = () => task.value = undefined

  function choose(type: number) {
    reason.value = type
    words.value = ''
  }

  function submit() {
    const about = task.value
    // If `reason` matches no listed type, the member's own words are the text, and blanks alone
    // don't count. They are sent with `OTHER_REASON` as the type.
    const chosen = complaintReasons.find(({ type }) => type === reason.value)
    const reason_text = chosen?.text ?? words.value.trim()
    if (!reason_text)
      return core.toast('请选择投诉原因或填写其它说明')
    // Without an open task, or with one that is already disputed, nothing is sent.
    if (about && !isDisputed(about.status))
      void runExclusive(() => file(about, chosen?.type ?? OTHER_REASON, reason_text))
  }

  async function file(about: Task, reason_type: number, reason_text: string) {
    const release = holdMask('正在提交投诉...')
    const reply = await core.get<ServerReply & { data?: Complaint } | null>('recommend/complain', { task_id: about.id, reason_type, reason_text }).finally(release)
    // After a refusal the form stays open with its input, so the member can submit again.
    if (isRefusal(reply)) {
      core.report(reply)
      return
    }
    core.toast('投诉已提交', undefined, 'success')
    close()
    // The reply may omit the details. The disputed state, the text just sent and the current time
    // then take their place; the division turns milliseconds into seconds.
    const { task_status = taskStates.disputed, tousu = reason_text, tousutime } = reply?.data ?? {}
    const time = complaintTime(tousutime) || formatDateTime(Date.now() / 1000)
    update({ ...about, status: task_status, statusText: '投诉中', complaintText: '投诉中', complaint: { ...about.complaint, text: tousu, time } })
  }

  return { task, reason, words, busy, open, close, choose, submit }
}

/*
 * Routes of the recommendation plan: joining the card pool, listing tasks and moving one along. A
 * task is submitted by one member and then confirmed by the other or complained about; the rules
 * for these steps are in discovery/recommendations. The handlers pass on the signed-in member with
 * the task id, so who is acting never comes from a parameter.
 */
import type { Complaint } from '../../src/page-recommend/recommend.dto'
import { minuteText } from '../base/dates'
import { joinCardPool, planConfig } from '../discovery/cardPool'
import { complainAboutTask, confirmTask, submitTask } from '../discovery/recommendations'
import { taskPage, planCounts, taskDetail } from '../discovery/taskLists'
import type { Routes } from '../routing'
import { signedIn, success, text, whole } from '../routing'

/** The recommendation plan, in which members get tasks to contact each other. */
export const routes: Routes = {
  'recommend/list': call => success('', { data: taskPage(call) }),
  'recommend/statistics': call => success('', { data: planCounts(call, signedIn(call).uid) }),
  'recommend/taskDetail': call => success('', { data: taskDetail(call) }),
  'recommend/config': call => success('', { data: planConfig(call.data, signedIn(call)) }),

  'recommend/plan'(call) {
    // Only the number 1 counts as agreement; for anything else joinCardPool gets false and decides
    // what follows.
    joinCardPool(call.data, signedIn(call), whole(call.params.agree_agreement) === 1)
    return success('加入名片池成功')
  },

  'recommend/submitTask'(call) {
    submitTask(call.data, signedIn(call), whole(call.params.task_id))
    return success('提交成功，请等待对方确认')
  },

  'recommend/confirmTask'(call) {
    confirmTask(call.data, signedIn(call), whole(call.params.task_id))
    return success('确认成功')
  },

  'recommend/complain'(call) {
    const { data, params } = call
    // The reply is built from what the call returns, so the app can update the task without
    // loading it again.
    const { status, complaint, complained } = complainAboutTask(data, signedIn(call), whole(params.task_id), whole(params.reason_type), text(params.reason_text))
    return success('投诉已提交', { data: { task_status: status, tousu: complaint, tousutime: minuteText(complained) } satisfies Complaint })
  },
}

import type { TaskNotice } from '../../src/core/messageCards'
import type { Routes } from '../routing'
import { kinds } from '../../src/core/chat'
import { enter } from '../chat/conversations'
import { answerCard, findCard } from '../chat/messageCards'
import { Refusal, signedIn, success, whole } from '../routing'

export const routes: Routes = {
  /** The member whom a recommendation was for says that it is done. */
  'recommend/confirmTask'(call) {
    const me = signedIn(call)
    const card = findCard(call.data, me, kinds.taskNotice, 'task_id', whole(call.params.task_id))
    if (!card || (card.special?.value as TaskNotice).task_status >= 2)
      throw new Refusal('当前状态不允许确认')
    answerCard(call.data, enter(call.data, me, 'normal', card.uid), card, { task_status: 2, task_status_text: '已确认', progress_tag: '已确认' })
    return success('确认成功')
  },
}

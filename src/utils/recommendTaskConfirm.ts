import { core } from '@/core'
import { holdMask } from '@/core/loadingMask'
import type { ServerReply } from '@/core/reply.dto'

export const TASK_CONFIRM_CHAT_MESSAGE = '订单我已确认，很荣幸与您成为好友，后续多多合作，资源共享，共赢未来！'

/** Confirms a recommendation task for the owner of the card. False after a refusal, which the member has seen. */
export async function confirmRecommendTask(task_id: number): Promise<boolean> {
  const release = holdMask('正在确认...')
  const reply = await core.get<ServerReply | null>('recommend/confirmTask', { task_id }).finally(release)
  const isRefused = !!reply?.type && !core.isSuccess(reply)
  if (isRefused)
    core.report(reply)
  else
    core.toast('确认成功', undefined, 'success')
  return !isRefused
}

/** Sends a chat message to the member who started the task. */
export async function sendTaskConfirmChatToInitiator(cid: number): Promise<void> {
  if (!cid)
    return
  const reply = await core.post<{ status?: number }>('dialog/postchat', {
    message: TASK_CONFIRM_CHAT_MESSAGE,
    at: '',
    exkey: '',
    quote: '',
    vid: 0,
    highmode: 0,
    yuyintime: 0,
    dialogtype: 'normal',
    cid,
  })
  if (reply?.status !== 1)
    console.warn('任务确认后自动私信发送失败', reply)
}

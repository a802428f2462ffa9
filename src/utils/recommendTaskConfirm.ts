import { core } from '@/core'
import { isRecord, toInteger } from '@/core/values'

export const TASK_CONFIRM_CHAT_MESSAGE = '订单我已确认，很荣幸与您成为好友，后续多多合作，资源共享，共赢未来！'

/** Tells the member who began a recommendation that it is confirmed. */
export async function sendTaskConfirmChatToInitiator(uid: unknown): Promise<void> {
  const cid = toInteger(uid)
  if (!cid)
    return
  const reply = await core.post('dialog/postchat', {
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
  if (!isRecord(reply) || toInteger(reply.status) !== 1)
    console.warn('任务确认后自动私信发送失败', reply)
}

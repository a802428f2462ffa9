/*
 * Turns the value of a notice card into the texts that its layout shows. The card's type picks one
 * of three sets, with the last one serving all types that aren't named. Friend requests and tasks
 * take their subject from `taskNoticeListName`, while audit notices have a fixed one.
 */
import type { MessageCard } from '@/core/messageCards'
import type { TaskNotice } from '@/core/messageCards.dto'
import { taskStates } from '@/shared/recommendationTasks'

/** The texts of a notice card. */
interface NoticeLayout {
  title: string
  tag: string
  /** the member has nothing left to do */
  done?: boolean
  state: string
  subject: string
  rows: [label: string, text: string][]
  button: string
}

const traced = '精选人脉推荐'
const random = '优质人脉推荐'

export function taskNoticeListName({ task_type, task_name, message }: Pick<TaskNotice, 'task_type' | 'task_name' | 'message'>): string {
  const name = task_name || message
  // The numeric type outranks the name: type 2 with "溯源" in its name still gives "优质人脉推荐". The
  // name is searched only when the type is neither 1 nor 2.
  if (task_type === 1 || (task_type !== 2 && name.includes('溯源')))
    return traced
  return task_type === 2 || name.includes('随机') ? random : '人脉推荐'
}

export function noticeLayout({ type, value }: MessageCard & { value: TaskNotice }): NoticeLayout {
  const { user_nickname, requester_name, time_assign_text, time_submit_text, time_finish_text } = value
  const nickname = user_nickname || requester_name
  const isConfirmed = value.task_status === taskStates.confirmed
  // An empty value becomes a dash, so the row keeps its place.
  const row = (label: string, text: string): [string, string] => [label, text || '—']
  if (type === 'friend_request_notice') {
    // The status text serves as the tag only from the confirmed state upwards; below it, or with
    // an empty text, the tag is "待确认".
    return {
      title: '好友请求',
      tag: (value.task_status >= taskStates.confirmed && value.status_text) || '待确认',
      done: isConfirmed,
      state: value.status_text,
      subject: taskNoticeListName(value),
      rows: [row('用户昵称', nickname), row('推荐时间', time_assign_text), row('提交时间', time_submit_text)],
      button: '查看',
    }
  }
  if (type === 'advertiser_audit_notice') {
    return {
      title: '收到微信添加请求',
      tag: '待审核',
      state: value.has_shot ? '已上传截图' : '待上传截图',
      subject: '广告主用户线索 及时联系',
      rows: [row('用户昵称', user_nickname), row('领取时间', time_assign_text), row('提交时间', time_submit_text)],
      button: '去审核',
    }
  }
  // A confirmed task labels its last row "完成时间", and shows the submission time there if the finish
  // time is empty.
  return {
    title: '人脉序号',
    tag: value.progress_tag,
    done: isConfirmed || value.progress_tag === '已完成',
    state: value.task_status_text,
    subject: taskNoticeListName(value),
    rows: [
      row('用户昵称', nickname),
      row('推荐时间', time_assign_text),
      row(isConfirmed ? '完成时间' : '提交时间', (isConfirmed && time_finish_text) || time_submit_text),
    ],
    button: '查看',
  }
}

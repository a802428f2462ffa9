import { formatDateTime } from '@/utils/texts/dateText'
import type { TaskRow } from './recommend.dto'

/** -1 stands for a row without a task, 0 for one that waits to be submitted; 3 to 5 are steps of a complaint. */
export const states = { none: -1, open: 0, submitted: 1, confirmed: 2, disputed: 3, upheld: 4, dismissed: 5 } as const

/** A task as the pages know it. */
export interface Task {
  id: number
  /** whom the row is about */
  uid: number
  /** whose card it is */
  owner: number
  nickname: string
  avatar: string
  type: number
  /** the server's name of the type, if it has one */
  typeText: string
  status: number
  statusText: string
  complaintText: string
  created: string
  submitted: string
  finished: string
  /** what is left of the time; nothing while the end is far away */
  countdown?: string
  complaint: { text: string, time: string, nickname: string, avatar: string }
}

const FIFTEEN_DAYS = 15 * 86_400_000

/** Milliseconds; digits are seconds. */
function deadlineOf(value: string | number): number {
  return /^\d+$/.test(String(value)) ? Number(value) * 1000 : new Date(value).getTime()
}

function countdownOf({ deadline_time, countdown }: TaskRow, now: number): string | undefined {
  const isNear = !deadline_time || deadlineOf(deadline_time) - now <= FIFTEEN_DAYS
  return isNear ? countdown : undefined
}

/** Some servers count the seconds, others write the time out. */
export function complaintTime(value = ''): string {
  return /^\d+(?:\.\d+)?$/.test(value) ? formatDateTime(Math.floor(Number(value))) : value
}

export function readTask(row: TaskRow, now = Date.now()): Task {
  return {
    id: row.id || row.task_id,
    uid: row.uid,
    owner: row.target_id || row.uid,
    nickname: row.nickname,
    avatar: row.avatar,
    type: row.task_type,
    typeText: row.task_type_text,
    status: row.task_status,
    statusText: row.task_status_text,
    complaintText: row.status_text,
    created: row.create_time,
    submitted: row.submit_time,
    finished: row.finish_time,
    countdown: countdownOf(row, now),
    complaint: { text: row.tousu, time: complaintTime(row.tousutime), nickname: row.tousu_nickname, avatar: row.tousu_avatar },
  }
}

export const isSelected = ({ type }: Pick<Task, 'type'>) => type === 1
export const typeName = (task: Pick<Task, 'type' | 'typeText'>) => task.typeText || (isSelected(task) ? '精选' : '优质')
export const isDisputed = ({ status }: Pick<Task, 'status'>) => status >= states.disputed && status <= states.dismissed

/** As the lists of what is done and of requests write it. */
export const dotted = (time: string) => time.replaceAll('-', '.')

/** The step that a request is at, and when it got there. */
export function timeLine({ status, created, submitted, finished }: Pick<Task, 'status' | 'created' | 'submitted' | 'finished'>): string {
  if (status === states.none)
    return '任务时间：暂无'
  if (status === states.submitted)
    return `提交时间：${dotted(submitted || created)}`
  if (status === states.confirmed)
    return `确认时间：${dotted(finished || submitted || created)}`
  return `推荐时间：${dotted(created)}`
}

/** Whether a time text lies on a day like "2026-03-07", however either writes its zeros. */
export function isOnDay(time: string, day: string): boolean {
  const [wanted, found] = [day, time].map(text => text.split(/\D+/).slice(0, 3).map(Number).join())
  return wanted === found
}

/** Why the owner of the card can't confirm it; empty when they can. */
export function confirmFault({ id, status }: Pick<Task, 'id' | 'status'>): string {
  if (!id)
    return '任务信息有误，无法确认'
  if (status === states.submitted)
    return ''
  if (status === states.confirmed)
    return '该任务已完成，无需重复确认'
  return isDisputed({ status }) ? '投诉状态下的任务无法确认' : '当前状态不允许确认'
}

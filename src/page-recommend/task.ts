import { isDisputed, taskStates } from '@/shared/recommendationTasks'
import { formatDateTime } from '@/utils/texts/dateText'
import type { TaskRow } from './recommend.dto'

/** A task as the pages use it. */
export interface Task {
  id: number
  /** uid of the other member */
  uid: number
  /** uid of the card's owner */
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
  /** time left; absent while the deadline is more than 15 days away */
  countdown?: string
  complaint: { text: string, time: string, nickname: string, avatar: string }
}

const FIFTEEN_DAYS = 15 * 86_400_000

/** Milliseconds. A number is in seconds, anything else is a date. */
function deadlineOf(value: string | number): number {
  return /^\d+$/.test(String(value)) ? Number(value) * 1000 : new Date(value).getTime()
}

function countdownOf({ deadline_time, countdown }: TaskRow, now: number): string | undefined {
  const isNear = !deadline_time || deadlineOf(deadline_time) - now <= FIFTEEN_DAYS
  return isNear ? countdown : undefined
}

/** Servers send seconds, or a formatted time. */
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
/** The date format in the lists of confirmed tasks and of requests. */
export const dotted = (time: string) => time.replaceAll('-', '.')

/** The latest step of a request, with its time. */
export function timeLine({ status, created, submitted, finished }: Pick<Task, 'status' | 'created' | 'submitted' | 'finished'>): string {
  if (status === taskStates.none)
    return '任务时间：暂无'
  if (status === taskStates.submitted)
    return `提交时间：${dotted(submitted || created)}`
  if (status === taskStates.confirmed)
    return `确认时间：${dotted(finished || submitted || created)}`
  return `推荐时间：${dotted(created)}`
}

/** Whether a time text lies on a day like "2026-03-07", however either writes its zeros. */
export function isOnDay(time: string, day: string): boolean {
  const [wanted, found] = [day, time].map(text => text.split(/\D+/).slice(0, 3).map(Number).join())
  return wanted === found
}

/** Why the card's owner can't confirm the task; empty if they can. */
export function confirmError({ id, status }: Pick<Task, 'id' | 'status'>): string {
  if (!id)
    return '任务信息有误，无法确认'
  if (status === taskStates.submitted)
    return ''
  if (status === taskStates.confirmed)
    return '该任务已完成，无需重复确认'
  return isDisputed(status) ? '投诉状态下的任务无法确认' : '当前状态不允许确认'
}

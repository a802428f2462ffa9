import type { CardType } from '../../src/core/messageCards.dto'
import { kinds } from '../../src/shared/chat'
import { complaintReasons, OTHER_REASON, taskStates } from '../../src/shared/recommendationTasks'
import type { Data } from '../base/database'
import { minuteText, now } from '../base/dates'
import { openConversation } from '../chat/conversations'
import { cardsIn, updateCard } from '../chat/messageCards'
import { notify, sendMessage } from '../chat/messages'
import { cardMessage } from '../data/cardMessage'
import { noticeKey, privateChatKey } from '../data/conversationKeys'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import type { Recommendation } from '../data/recommendations'
import { recommendations, TASK_SECONDS } from '../data/recommendations'
import { hasBlocked } from '../data/relations'
import { Refusal } from '../routing'

export const stateTexts: Record<number, string> = {
  [taskStates.open]: '待提交',
  [taskStates.submitted]: '已提交',
  [taskStates.confirmed]: '已确认',
  [taskStates.disputed]: '投诉中',
  [taskStates.upheld]: '投诉完成(有效)',
  [taskStates.dismissed]: '投诉完成(无效)',
}

const MAX_COMPLAINT_LENGTH = 200

/** The fields of a task's notices that change with its status. */
const progress = ({ status, addtime, submitted, confirmed }: Recommendation) => ({
  task_status: status,
  task_status_text: stateTexts[status],
  status_text: status === taskStates.submitted ? '待确认' : stateTexts[status],
  time_assign_text: minuteText(addtime),
  time_submit_text: minuteText(submitted),
  time_finish_text: minuteText(confirmed),
})

/** The message that informs one of the two members about their task. */
function taskNotice(data: Data, task: Recommendation, type: CardType, reader: number) {
  const { id, uid, target } = task
  const nicknameOf = (uid: number) => findMember(data, uid)?.nickname ?? ''
  return {
    highmode: kinds.taskNotice,
    ...cardMessage(type, {
      task_id: id,
      task_type: task.type,
      requester_uid: uid,
      requester_name: nicknameOf(uid),
      user_nickname: nicknameOf(reader === uid ? target : uid),
      message: '收到新好友请求，请及时点击确认',
      ...progress(task),
    }, '[人脉智能推荐]'),
  }
}

/** Changes a task and updates its notices in both members' chats. All changes go through this function. */
function changeTask(data: Data, task: Recommendation, changes: Partial<Recommendation>): Recommendation {
  const changed = { ...task, ...changes }
  const { id, uid, target } = task
  data.change(recommendations, { id }, changes)
  const chats = [privateChatKey(uid, target), noticeKey('task_notice', uid), noticeKey('task_notice', target)]
  for (const card of cardsIn(data, chats, kinds.taskNotice, 'task_id', id))
    updateCard(data, card, progress(changed))
  return changed
}

/** Recommends `target` to a member, as a task to contact them. */
export function recommend(data: Data, uid: number, target: number, type: 1 | 2) {
  const task = data.add(recommendations, { uid, target, type, addtime: now(), deadline: now() + TASK_SECONDS })
  notify(data, uid, 'task_notice', taskNotice(data, task, 'task_notification', uid))
}

/** Finds a task; throws unless it concerns this member. */
function taskFor(data: Data, { uid }: Member, id: number): Recommendation {
  const task = data.find(recommendations, { id })
  if (!task || ![task.uid, task.target].includes(uid))
    throw new Refusal('任务不存在')
  return task
}

export function ownTask(data: Data, me: Member, id: number): Recommendation {
  const task = taskFor(data, me, id)
  if (task.uid !== me.uid)
    throw new Refusal('任务不存在')
  return task
}

/** Finds a task for which the member has yet to send `target` a lucky bag. */
export function unrewardedTask(data: Data, me: Member, target: number, id: number): Recommendation {
  const task = ownTask(data, me, id)
  if (task.target !== target)
    throw new Refusal('任务不存在')
  if (task.rewarded)
    throw new Refusal('您已发过福袋')
  return task
}

/** Marks the lucky bag of a task as paid. Throws for a second one that was ordered before the first was paid. */
export function rewardTask(data: Data, id: number) {
  if (!data.change(recommendations, { id, rewarded: false }, { rewarded: true }))
    throw new Refusal('您已发过福袋')
}

export function submitTask(data: Data, me: Member, id: number) {
  const task = ownTask(data, me, id)
  // The phone repeats the request when the reply to the first one got lost.
  if (task.submitted)
    return
  if (task.status !== taskStates.open)
    throw new Refusal('当前状态不允许提交')
  if (!task.rewarded)
    throw new Refusal('请先发福袋再提交')
  const submitted = changeTask(data, task, { status: taskStates.submitted, submitted: now() })
  const { target } = task
  notify(data, target, 'task_notice', taskNotice(data, submitted, 'friend_request_notice', target))
  if (!hasBlocked(data, target, me.uid))
    sendMessage(data, openConversation(data, me, 'normal', target), taskNotice(data, submitted, 'task_notification', target))
}

export function confirmTask(data: Data, me: Member, id: number) {
  const task = taskFor(data, me, id)
  if (task.target !== me.uid)
    throw new Refusal('只有对方可以确认')
  if (task.status === taskStates.confirmed)
    throw new Refusal('该任务已完成，无需重复确认')
  if (task.status !== taskStates.submitted)
    throw new Refusal('当前状态不允许确认')
  changeTask(data, task, { status: taskStates.confirmed, confirmed: now() })
}

/** The member with the task may complain after submitting it, the recommended member at any time. */
export function complainAboutTask(data: Data, me: Member, id: number, reason: number, words: string): Recommendation {
  const task = taskFor(data, me, id)
  if (task.complainant)
    throw new Refusal('该任务已有投诉，请勿重复提交')
  if (task.uid === me.uid && task.status !== taskStates.submitted)
    throw new Refusal('当前状态不允许投诉')
  const complaint = reason === OTHER_REASON ? words.trim() : complaintReasons.find(({ type }) => type === reason)?.text
  if (!complaint)
    throw new Refusal('请选择投诉原因或填写其它说明')
  if (complaint.length > MAX_COMPLAINT_LENGTH)
    throw new Refusal(`投诉说明最多${MAX_COMPLAINT_LENGTH}个字`)
  return changeTask(data, task, { status: taskStates.disputed, complainant: me.uid, complaint, complained: now() })
}

/** Decides on the member's latest complaint, as an administrator would. */
export function decideComplaint(data: Data, uid: number, isRight: boolean): Recommendation | undefined {
  const task = data.rows(recommendations, { complainant: uid, status: taskStates.disputed }).sort((a, b) => b.complained - a.complained)[0]
  return task && changeTask(data, task, { status: isRight ? taskStates.upheld : taskStates.dismissed })
}

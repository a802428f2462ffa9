/*
 * Lists recommendation tasks page by page, counts them and shows one in detail. A task links two
 * members, `uid` and `target`, and each list looks at it from one of these sides. `taskPage` picks
 * the condition by the requested type, adds an optional day, and lets `taskRow` describe each task
 * from the reader's side. The type 'quality' takes another path and pages contacts from the card
 * pool instead of tasks.
 */
import { and, desc, eq, exists, gte, inArray, lt } from 'drizzle-orm'
import type { ContactRow, PlanCounts, RowPage, TaskDetail, TaskRow } from '../../src/page-recommend/recommend.dto'
import { taskStates } from '../../src/shared/recommendationTasks'
import type { Data } from '../base/database'
import { minuteText, now, spanOfDay } from '../base/dates'
import { cooperationTargets } from '../data/cooperation'
import { findMember, members } from '../data/members'
import type { Recommendation } from '../data/recommendations'
import { recommendations } from '../data/recommendations'
import { paged } from '../paging'
import type { Call } from '../routing'
import { Refusal, signedIn, text, whole } from '../routing'
import { poolContactRow, poolFor } from './cardPool'
import { cardView } from './cardView'
import { ownTask, stateTexts } from './recommendations'

/**
 * Takes a deadline in seconds. 1500 minutes give 1天1时, as minutes are dropped once a day is left;
 * 90 minutes give 1时30分.
 */
function timeLeft(deadline: number): string {
  const minutes = Math.floor((deadline - now()) / 60)
  const [days, hours] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24]
  // Less than a full minute is rounded down to 0 and already counts as expired.
  if (minutes <= 0)
    return '已过期'
  return days ? `${days}天${hours}时` : `${hours}时${minutes % 60}分`
}

/** A task as one of its two members sees it, with the name and portrait of the other one. */
function taskRow(data: Data, task: Recommendation, reader: number): TaskRow {
  const { id, uid, target, type, status, deadline, complainant } = task
  // If this member can't be found, the row is still built, with uid 0 and empty texts.
  const other = findMember(data, reader === uid ? target : uid)
  const plaintiff = complainant ? findMember(data, complainant) : undefined
  // `target_id` stays the task's target whoever reads, while `uid` is the other member: for a task
  // from 1 to 2, reader 2 gets `target_id` 2 and `uid` 1.
  return {
    id,
    task_id: id,
    target_id: target,
    uid: other?.uid ?? 0,
    nickname: other?.nickname ?? '',
    avatar: other?.avatar ?? '',
    task_type: type,
    task_type_text: type === 1 ? '精选' : '优质',
    task_status: status,
    task_status_text: stateTexts[status]!,
    status_text: stateTexts[status]!,
    create_time: minuteText(task.addtime),
    submit_time: minuteText(task.submitted),
    finish_time: minuteText(task.confirmed),
    deadline_time: deadline,
    countdown: timeLeft(deadline),
    tousu: task.complaint,
    tousutime: minuteText(task.complained),
    tousu_nickname: plaintiff?.nickname ?? '',
    tousu_avatar: plaintiff?.avatar ?? '',
  }
}

/**
 * Confirmed tasks are missing here because they have the list 'completed' to themselves.
 */
const assigned: Record<string, number[]> = { pending: [taskStates.open], submitted: [taskStates.submitted], complained: [taskStates.disputed, taskStates.upheld, taskStates.dismissed] }

/** The conditions of the task lists, by the `type` that the app asks for. */
const taskLists = {
  // Without a filter that `assigned` knows, the states of all its entries apply together.
  source: ({ params }: Call, uid: number) => and(eq(recommendations.uid, uid), inArray(recommendations.status, assigned[text(params.task_status_filter)] ?? Object.values(assigned).flat())),

  completed: (_: Call, uid: number) => and(eq(recommendations.uid, uid), eq(recommendations.status, taskStates.confirmed)),

  // The opposite side of 'source': here the reader is the target. The state is tested as text, so
  // that '0' still filters while an empty value doesn't.
  initiate({ data, params }: Call, uid: number) {
    // Holds for tasks whose `uid` belongs to a member invited by the reader.
    const isFan = exists(data.db.select().from(members).where(and(eq(members.uid, recommendations.uid), eq(members.inviter, uid))))
    return and(
      eq(recommendations.target, uid),
      text(params.task_status) ? eq(recommendations.status, whole(params.task_status)) : undefined,
      text(params.source_team_level) === '0' ? isFan : undefined,
    )
  },
}

/**
 * `hasOwn` keeps inherited names such as 'toString' from passing as a list.
 */
const isTaskList = (type: string): type is keyof typeof taskLists => Object.hasOwn(taskLists, type)

export function taskPage(call: Call): RowPage<TaskRow | ContactRow> {
  const { data, params } = call
  const me = signedIn(call)
  const type = text(params.type)
  if (type === 'quality') {
    const { list, has_more } = paged(call, poolFor(data, me))
    return { list: list.map(row => poolContactRow(data, row)), has_more: has_more === 1 }
  }
  if (!isTaskList(type))
    throw new Refusal('列表不存在')
  // Completed tasks are dated by their confirmation, for the day filter as well as for the order.
  const time = type === 'completed' ? recommendations.confirmed : recommendations.addtime
  // The span includes its start and excludes its end, so a task at midnight belongs to one day.
  // Without a day the condition drops out.
  const day = spanOfDay(text(params.filter_date))
  // Ids settle the order of tasks with the same time, which keeps them from moving between pages.
  const query = data.db.select().from(recommendations)
    .where(and(taskLists[type](call, me.uid), day && and(gte(time, day[0]), lt(time, day[1]))))
    .orderBy(desc(time), desc(recommendations.id))
  const { list, has_more } = paged(call, query)
  return { list: list.map(task => taskRow(data, task, me.uid)), has_more: has_more === 1 }
}

/**
 * With 5 tasks of which 2 are confirmed, `source` is 3 and `completed` 2. `initiate` isn't split
 * this way and includes confirmed ones.
 */
export function planCounts({ data }: Call, uid: number): PlanCounts {
  const completed = data.count(recommendations, { uid, status: taskStates.confirmed })
  return {
    source: data.count(recommendations, { uid }) - completed,
    completed,
    initiate: data.count(recommendations, { target: uid }),
    plan_title: '名片推荐计划',
  }
}

export function taskDetail(call: Call): TaskDetail {
  const { data, params } = call
  const me = signedIn(call)
  const { target, type, status, rewarded } = ownTask(data, me, whole(params.task_id))
  // Shows the target's card no matter who asks, unlike `taskRow`, which picks the other member.
  const member = findMember(data, target)
  if (!member)
    throw new Refusal('用户不存在', { redirect: 'back' })
  // `wechat` is also false when the target has no cooperation row.
  return {
    userInfo: { ...cardView(data, me, member), wechat: data.find(cooperationTargets, { uid: target })?.target.wechat === 1 },
    taskInfo: { task_type: type, task_status: status, step3_done: rewarded },
  }
}

import type { Complaint, ContactRow, PlanCounts, RowPage, TaskDetail, TaskRow } from '../../src/page-recommend/recommend.dto'
import type { Data } from '../base/database'
import type { Recommendation } from '../data/recommendations'
import type { Call, Routes } from '../routing'
import { and, desc, eq, exists, gte, inArray, lt } from 'drizzle-orm'
import { taskStates } from '../../src/shared/recommendationTasks'
import { minuteText, now, spanOfDay } from '../base/dates'
import { cooperationTargets } from '../data/cooperation'
import { findMember, members } from '../data/members'
import { recommendations } from '../data/recommendations'
import { contactRow, join, planConfig, poolFor } from '../discovery/cardPool'
import { cardView } from '../discovery/cardView'
import { complain, confirm, ownTask, stateTexts, submit } from '../discovery/recommendations'
import { paged } from '../paging'
import { Refusal, signedIn, success, text, whole } from '../routing'

const { open, submitted, confirmed, disputed, upheld, dismissed } = taskStates

function timeLeft(deadline: number): string {
  const minutes = Math.floor((deadline - now()) / 60)
  const [days, hours] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24]
  if (minutes <= 0)
    return '已过期'
  return days ? `${days}天${hours}时` : `${hours}时${minutes % 60}分`
}

/** A task as one of the two sees it, with the other one's face. */
function taskRow(data: Data, task: Recommendation, reader: number): TaskRow {
  const { id, uid, target, type, status, deadline, complainant } = task
  const other = findMember(data, reader === uid ? target : uid)
  const plaintiff = complainant ? findMember(data, complainant) : undefined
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

const assigned: Record<string, number[]> = { pending: [open], submitted: [submitted], complained: [disputed, upheld, dismissed] }

/** What the lists of tasks hold, the newest first, and by which time a day is looked for. */
const lists = {
  source: ({ params }: Call, uid: number) => and(eq(recommendations.uid, uid), inArray(recommendations.status, assigned[text(params.task_status_filter)] ?? Object.values(assigned).flat())),

  completed: (_: Call, uid: number) => and(eq(recommendations.uid, uid), eq(recommendations.status, confirmed)),

  initiate({ data, params }: Call, uid: number) {
    const isFan = exists(data.db.select().from(members).where(and(eq(members.uid, recommendations.uid), eq(members.inviter, uid))))
    return and(
      eq(recommendations.target, uid),
      text(params.task_status) ? eq(recommendations.status, whole(params.task_status)) : undefined,
      text(params.source_team_level) === '0' ? isFan : undefined,
    )
  },
}

const isTaskList = (type: string): type is keyof typeof lists => Object.hasOwn(lists, type)

function list(call: Call): RowPage<TaskRow | ContactRow> {
  const { data, params } = call
  const me = signedIn(call)
  const type = text(params.type)
  if (type === 'quality') {
    const { list, has_more } = paged(call, poolFor(data, me))
    return { list: list.map(row => contactRow(data, row)), has_more: has_more === 1 }
  }
  if (!isTaskList(type))
    throw new Refusal('列表不存在')
  const time = type === 'completed' ? recommendations.confirmed : recommendations.addtime
  const day = spanOfDay(text(params.filter_date))
  const query = data.db.select().from(recommendations)
    .where(and(lists[type](call, me.uid), day && and(gte(time, day[0]), lt(time, day[1]))))
    .orderBy(desc(time), desc(recommendations.id))
  const { list, has_more } = paged(call, query)
  return { list: list.map(task => taskRow(data, task, me.uid)), has_more: has_more === 1 }
}

function counts({ data }: Call, uid: number): PlanCounts {
  const completed = data.count(recommendations, { uid, status: confirmed })
  return {
    source: data.count(recommendations, { uid }) - completed,
    completed,
    initiate: data.count(recommendations, { target: uid }),
    plan_title: '名片推荐计划',
  }
}

function detail(call: Call): TaskDetail {
  const { data, params } = call
  const me = signedIn(call)
  const { target, type, status, rewarded } = ownTask(data, me, whole(params.task_id))
  const member = findMember(data, target)
  if (!member)
    throw new Refusal('用户不存在', { redirect: 'back' })
  return {
    userInfo: { ...cardView(data, me, member), wechat: data.find(cooperationTargets, { uid: target })?.target.wechat === 1 },
    taskInfo: { task_type: type, task_status: status, step3_done: rewarded },
  }
}

/** The plan that recommends members' cards to each other. Its data comes within a success. */
export const routes: Routes = {
  'recommend/list': call => success('', { data: list(call) }),
  'recommend/statistics': call => success('', { data: counts(call, signedIn(call).uid) }),
  'recommend/taskDetail': call => success('', { data: detail(call) }),
  'recommend/config': call => success('', { data: planConfig(call.data, signedIn(call)) }),

  'recommend/plan'(call) {
    join(call.data, signedIn(call), whole(call.params.agree_agreement) === 1)
    return success('加入名片池成功')
  },

  'recommend/submitTask'(call) {
    submit(call.data, signedIn(call), whole(call.params.task_id))
    return success('提交成功，请等待对方确认')
  },

  'recommend/confirmTask'(call) {
    confirm(call.data, signedIn(call), whole(call.params.task_id))
    return success('确认成功')
  },

  'recommend/complain'(call) {
    const { data, params } = call
    const { status, complaint, complained } = complain(data, signedIn(call), whole(params.task_id), whole(params.reason_type), text(params.reason_text))
    return success('投诉已提交', { data: { task_status: status, tousu: complaint, tousutime: minuteText(complained) } satisfies Complaint })
  },
}

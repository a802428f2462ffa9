/*
 * Relays the items of recorded courses to group chats, one item at a time. Saving a schedule
 * stores in `due` when the course needs attention next; `coursesDue` finds the courses whose time
 * has come, and `relayNext` sends one item and sets `due` again. `waiting` holds the rest of a
 * running round, and `lastRound` the time up to which rounds are settled, so progress lives in the
 * database and not in memory. Subscription, plan and group roles are checked anew at each item,
 * since they can change after the schedule was saved.
 */
import { and, count, eq, gt, lt, lte } from 'drizzle-orm'
import type { CourseSchedule, PrimeStatus, SavedSchedule } from '../../src/page-botcourse/botcourse.dto'
import { kinds } from '../../src/shared/chat'
import { plainTextToChatHtml } from '../../src/shared/chat/chatText'
import { attachmentPath } from '../base/addresses'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import { asAutomation } from '../base/domainEvent'
import { cleanText } from '../chat/chatHtml'
import { openConversation, postingRestriction } from '../chat/conversations'
import { sizeOf } from '../chat/messageInput'
import { sendMessage } from '../chat/messages'
import { assistantFeatures } from '../data/assistant'
import type { NewMessage } from '../data/conversations'
import { findGroup, findGroupMember, isManager } from '../data/groups'
import type { Member } from '../data/members'
import { findMember } from '../data/members'
import type { RecordedCourse, RecordedItem } from '../data/recordedCourses'
import { recordedCourses } from '../data/recordedCourses'
import { uploads } from '../data/uploads'
import type { Call } from '../routing'
import { Refusal, text, whole } from '../routing'
import { activeConfig, managedGroupId, relayQuotaOf, setFeature, subscriberOf } from './features'
import { ownCourse } from './recordedCourses'
import { nextRound, type Round } from './rounds'

const FEATURE = 'auto_course'

/** The fields of a course that control its relay. */
type Changes = Partial<Pick<RecordedCourse, 'schedule' | 'lastRound' | 'waiting' | 'due'>>

/**
 * An empty value takes the fallback, but one out of range is refused rather than clamped. Words
 * become NaN and fail the integer check, as does 1.5.
 */
function numberIn(value: unknown, fallback: number, least: number, most: number, name: string): number {
  const number = text(value) ? Number(text(value)) : fallback
  if (!Number.isInteger(number) || number < least || number > most)
    throw new Refusal(`${name}需为 ${least}-${most} 的整数`)
  return number
}

/**
 * Accepts JSON text as well as an array. Duplicates are removed, so a group named twice gets each
 * item once and counts once against the quota.
 */
function groupIds(value: unknown): number[] {
  try {
    const ids: unknown = typeof value === 'string' ? JSON.parse(value) : value
    return Array.isArray(ids) ? [...new Set(ids.map(whole).filter(id => id > 0))] : []
  }
  catch {
    return []
  }
}

function readSchedule({ data, params }: Call, { uid }: Member): CourseSchedule {
  const start_time = text(params.start_time)
  if (!/^(?:[01]\d|2[0-3]):[0-5]\d$/.test(start_time))
    throw new Refusal('请选择启动时间')
  const days = new Set(text(params.weekdays).split(','))
  // Filtering the days from 1 to 7 sorts them and drops duplicates and unknown ones: '5,1,5,9' is
  // stored as '1,5'.
  const schedule: CourseSchedule = {
    weekdays: [1, 2, 3, 4, 5, 6, 7].filter(day => days.has(String(day))).join(','),
    start_time,
    interval_sec: numberIn(params.interval_sec, 20, 10, 3600, '每条间隔（秒）'),
    loop_mode: params.loop_mode === 'teaser' ? 'teaser' : 'full_round',
    loop_count: numberIn(params.loop_count, 1, 1, 10, '单日轮数'),
    loop_interval_min: numberIn(params.loop_interval_min, 120, 1, 1439, '轮间隔（分钟）'),
    target_gids: groupIds(params.target_gids).map(gid => managedGroupId(data, uid, gid)),
    enabled: Number(whole(params.enabled) === 1),
  }
  // A disabled schedule may be incomplete, but the groups it names must be the member's to manage
  // even then.
  if (schedule.enabled)
    checkTargets(schedule, relayQuotaOf(data, uid).group)
  return schedule
}

function checkTargets({ weekdays, target_gids }: CourseSchedule, most: number) {
  if (!weekdays)
    throw new Refusal('请至少选择一个转播星期')
  if (!target_gids.length)
    throw new Refusal('请至少选择一个转播群组')
  if (most && target_gids.length > most)
    throw new Refusal(`当前套餐最多选 ${most} 个群，升级专业版可选更多`)
}

/** Saves when and to which groups a course is relayed. Returns the resulting status and the time of the next round. */
export function saveSchedule(call: Call): SavedSchedule {
  const { data } = call
  const me = subscriberOf(call)
  const course = ownCourse(call, call.params.course_id)
  const schedule = readSchedule(call, me)
  // The first schedule switches the feature on, unless the member has switched it off.
  if (schedule.enabled && !data.find(assistantFeatures, { uid: me.uid, feature: FEATURE }))
    setFeature(data, me.uid, FEATURE, { enabled: true })
  // Saved at 08:00:30, the schedule gets a `lastRound` of at least 07:59:59, so a round at 08:00
  // is still ahead. Taking the larger value keeps a later round that already ran from starting
  // again.
  const server_now = now()
  // A start time within the current minute still counts as ahead.
  const lastRound = Math.max(course.lastRound, server_now - server_now % 60 - 1)
  const next = schedule.enabled ? nextRound(schedule, lastRound, server_now) : undefined
  // Disabling the schedule discards the rest of a running round; changing it otherwise keeps the
  // rest.
  const waiting = schedule.enabled ? course.waiting : []
  // While items wait, `due` remains the time of the next item, not of the next round; 0 means that
  // nothing is planned.
  const changes = { schedule, lastRound, waiting, due: waiting.length ? course.due : next?.at ?? 0 }
  changeCourse(data, course, changes)
  return { prime_status: statusOf(data, { ...course, ...changes }, next, server_now), next_round_at: next?.at ?? 0, server_now }
}

/**
 * The first reason that applies wins: a course without items whose feature is off reports
 * 'gated_due', not 'not_ready'.
 */
function statusOf(data: Data, course: RecordedCourse, next: Round | undefined, server_now: number): PrimeStatus {
  if (!course.schedule?.enabled)
    return 'disabled'
  if (!isRelayed(data, course))
    return 'gated_due'
  if (!course.items.some(hasContent))
    return 'not_ready'
  if (course.waiting.length)
    return 'backlog_blocked'
  return next && next.at <= server_now ? 'primed' : 'scheduled'
}

const changeCourse = (data: Data, { id }: RecordedCourse, changes: Changes) => data.change(recordedCourses, { id }, changes)

const hasContent = ({ type, body }: RecordedItem) => Boolean(type === 'text' ? body.text?.trim() : body.url)

/** Whether the assistant relays this course. After a downgrade the oldest courses continue. */
function isRelayed(data: Data, { id, uid }: RecordedCourse): boolean {
  const most = relayQuotaOf(data, uid).course
  // The number of smaller ids is the course's rank by age. With a quota of 3, courses with 0, 1 or
  // 2 older ones are relayed, and the next one isn't.
  const older = data.db.select({ count: count() }).from(recordedCourses).where(and(eq(recordedCourses.uid, uid), lt(recordedCourses.id, id))).get()!
  return activeConfig(data, uid, FEATURE) !== undefined && (!most || older.count < most)
}

/** The chats of the groups that the member still manages, up to the limit of the plan. */
function targetsOf(data: Data, me: Member, { target_gids }: CourseSchedule) {
  // Groups that are gone or no longer managed are removed before the cut below, so they don't use
  // up the quota.
  const own = target_gids.filter((gid) => {
    const group = findGroup(data, gid)
    return group && findGroupMember(data, gid, me.uid) && isManager(data, group, me.uid)
  })
  // A quota of 0 has to become undefined, because `slice(0, 0)` would leave no group at all.
  return own.slice(0, relayQuotaOf(data, me.uid).group || undefined).map(gid => openConversation(data, me, 'group', gid))
}

function messageOf(data: Data, { type, body, src }: RecordedItem): NewMessage {
  // Imported text is already chat HTML and only gets cleaned, whereas typed text must be escaped
  // so that its brackets aren't read as tags.
  if (type === 'text')
    return { highmode: kinds.text, message: src === 'group_import' ? cleanText(body.text ?? '') : plainTextToChatHtml(body.text) }
  const message = attachmentPath(body.url ?? '')
  const upload = data.find(uploads, { path: message })
  return {
    highmode: kinds[type],
    message,
    ...type === 'video' && { poster: attachmentPath(body.poster ?? ''), vid: body.vid },
    ...type === 'voice' && { yuyintime: body.duration },
    ...upload && sizeOf(upload),
  }
}

export function coursesDue(data: Data): number[] {
  // Without the lower bound, courses with a `due` of 0 would match at any time.
  return data.db.select({ id: recordedCourses.id }).from(recordedCourses).where(and(gt(recordedCourses.due, 0), lte(recordedCourses.due, now()))).all().map(({ id }) => id)
}

/**
 * Sends the next item of a course to all its groups, starting the next round if one is due. Messages and progress are
 * saved in one transaction, so that a restart neither repeats nor skips an item.
 */
export function relayNext(data: Data, id: number) {
  const course = data.find(recordedCourses, { id })
  const me = course && findMember(data, course.uid)
  // Does nothing if the course was deleted, disabled or moved on after it was listed as due.
  if (!me || !course.schedule?.enabled || !course.due || course.due > now())
    return
  const { schedule, due } = course
  // A running round keeps its `lastRound`; only starting a new one moves it forward.
  const { lastRound, items } = course.waiting.length ? { lastRound: course.lastRound, items: course.waiting } : startRound(course, schedule)
  const conversations = items.length && isRelayed(data, course) ? targetsOf(data, me, schedule) : []
  // With no group to send to, `waiting` ends up empty too: the round is dropped, and the course
  // sleeps until the next one.
  const [item, ...waiting] = conversations.length ? items : []
  if (item) {
    const message = messageOf(data, item)
    for (const conversation of conversations.filter(conversation => !postingRestriction(data, conversation)))
      asAutomation(() => sendMessage(data, conversation, message))
  }
  // Counts from the planned time, so delays of the job don't add up: an item due at 08:00:00 but
  // sent at 08:00:05 is followed by one at 08:00:20. If it is sent at 09:00:00 instead, the next
  // follows at 09:00:20.
  const onSchedule = due + schedule.interval_sec
  changeCourse(data, course, {
    lastRound,
    waiting,
    // After a downtime of the server, items keep their interval instead of catching up.
    due: waiting.length ? onSchedule > now() ? onSchedule : now() + schedule.interval_sec : nextRound(schedule, lastRound, now())?.at ?? 0,
  })
}

/** The items of the round that is due; none if there is no such round. */
function startRound({ items, lastRound }: RecordedCourse, schedule: CourseSchedule): Pick<RecordedCourse, 'lastRound' | 'items'> {
  const round = nextRound(schedule, lastRound, now())
  // Happens when the schedule has no round due at this moment; the caller then sends nothing and
  // only sets `due` anew.
  if (!round || round.at > now())
    return { lastRound, items: [] }
  // The round counts as run even if no item passes the filter, so it isn't tried again. A teaser
  // round takes only items marked as teasers.
  return { lastRound: round.at, items: items.filter(item => hasContent(item) && (!round.isTeaser || item.is_teaser)) }
}

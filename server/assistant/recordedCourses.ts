/*
 * Lets members build courses from recorded items and fill them from group chats. A course row is
 * saved first; its items are then either replaced as a whole or extended by imported messages, and
 * both ways write the same `items` array, from which the relay later starts its rounds. Listing
 * courses and groups needs only a signed-in member, while saving, previewing and importing need a
 * subscription. Preview and import share one check of the source group and one filter for messages
 * without text.
 */
import type { BotCourse, BotCourseDetail, BotCourseGroup, BotCourseOverview, BotPlan, GroupMessages, ShownItem } from '../../src/page-botcourse/botcourse.dto'
import { kinds } from '../../src/shared/chat'
import { htmlToPlainText } from '../../src/shared/chat/chatText'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { type Conversation, messagesBefore, openConversation, postingRestriction } from '../chat/conversations'
import { checkItemCount, importableKinds, itemContentOf, readItems, selectedMessages, uploadFinder } from '../chat/courseItems'
import { nameFor } from '../chat/messages'
import { isAssisted } from '../data/assistant'
import type { Message } from '../data/conversations'
import { findGroupMember, groupsWith, isFounder, isManager } from '../data/groups'
import { findMember } from '../data/members'
import type { RecordedCourse, RecordedItem } from '../data/recordedCourses'
import { recordedCourses } from '../data/recordedCourses'
import type { Call } from '../routing'
import { Refusal, signedIn, text, whole } from '../routing'
import { planOf, pricing, relayQuotaOf, subscriberOf } from './features'

const MAX_TITLE_LENGTH = 60
const MAX_PAGE_SIZE = 50

/**
 * Searches by id and owner at once, so a course of another member gets the same refusal as one
 * that doesn't exist. Callers can use the result without a check.
 */
export function ownCourse(call: Pick<Call, 'data' | 'member'>, id: unknown): RecordedCourse {
  const course = call.data.find(recordedCourses, { id: whole(id), uid: signedIn(call).uid })
  if (!course)
    throw new Refusal('课程不存在或已删除', { redirect: 'back' })
  return course
}

const courseRow = ({ id, title, cover, items }: RecordedCourse): BotCourse => ({ id, title, cover: attachmentPath(cover), cover_url: cover, item_count: items.length })

export const planFor = (data: Data, uid: number): BotPlan => ({ plan_level: planOf(data, uid), quota: relayQuotaOf(data, uid) })

export function recordedCourseOverview(call: Call): BotCourseOverview {
  const { data } = call
  const { uid } = signedIn(call)
  const courses = data.rows(recordedCourses, { uid }).reverse().map(courseRow)
  return { enabled: 1, is_active: Number(isAssisted(data, uid)), ...planFor(data, uid), courses, usage: { course: courses.length }, pricing }
}

/** Files are sent as paths in `body`, and as URLs in `display`. */
function itemRecord({ body, ...item }: RecordedItem): ShownItem {
  // An empty string spreads to nothing below, so the body of a text item gains neither key.
  const { url = '', poster = '' } = body
  return {
    ...item,
    body: { ...body, ...url && { url: attachmentPath(url) }, ...poster && { poster: attachmentPath(poster) } },
    display: { url, poster },
  }
}

export function recordedCourseDetail(call: Call): BotCourseDetail {
  const { title, cover, items, schedule } = ownCourse(call, call.params.id)
  return { title, cover: attachmentPath(cover), cover_url: cover, items: items.map(itemRecord), ...schedule && { schedule } }
}

/** Creates or changes a course and returns its id. */
export function saveRecordedCourse(call: Call): number {
  const { data, params } = call
  const { uid } = subscriberOf(call)
  // An id of 0 asks for a new course; any other id must belong to the member.
  const known = whole(params.id) ? ownCourse(call, params.id) : undefined
  const title = text(params.title)
  if (!title || title.length > MAX_TITLE_LENGTH)
    throw new Refusal(title ? `标题最多${MAX_TITLE_LENGTH}个字` : '请填写标题')
  const cover = text(params.cover) && attachmentUrl(text(params.cover))
  // An unchanged cover isn't looked up again. For a new course `known?.cover` is undefined, so
  // even an empty cover goes to the finder.
  if (cover !== known?.cover)
    uploadFinder(call, uid)(cover, 'image')
  // Returns before the quota check, so a member who has more courses than a smaller plan allows
  // can still edit them.
  if (known) {
    data.change(recordedCourses, { id: known.id }, { title, cover })
    return known.id
  }
  // With the basic quota of 3, a member who has 3 courses is refused a fourth; a quota of 0 skips
  // the count.
  const most = relayQuotaOf(data, uid).course
  if (most && data.count(recordedCourses, { uid }) >= most)
    throw new Refusal(`当前套餐最多 ${most} 门课程，升级专业版可创建更多`)
  return data.add(recordedCourses, { uid, title, cover }).id
}

function listIn(value: unknown): unknown[] {
  try {
    const list: unknown = JSON.parse(text(value))
    return Array.isArray(list) ? list : []
  }
  catch {
    return []
  }
}

/** Replaces all items of a course. */
export function saveItems(call: Call) {
  const { uid } = subscriberOf(call)
  const { id, items: known } = ownCourse(call, call.params.course_id)
  // The stored items go along as `known`: a picture imported from someone else's message can be
  // saved again, while a file of another member that isn't in the course yet is refused. The flags
  // are normalized, so `is_teaser` ends up as 0 or 1.
  const items = readItems(call, uid, listIn(call.params.items), known).map(({ type, body, item }): RecordedItem => ({
    type,
    body,
    is_teaser: Number(whole(item.is_teaser) === 1),
    src: item.src === 'group_import' ? 'group_import' : 'manual',
    src_msg_id: Math.max(0, whole(item.src_msg_id)),
  }))
  // A round in progress goes on with its own copy in `waiting`, so new items are first sent in the
  // next round.
  call.data.change(recordedCourses, { id }, { items })
}

/**
 * `is_manager` reflects the flag of the membership row alone, so a founder without that flag has
 * `is_founder` 1 and `is_manager` 0.
 */
function groupOption(data: Data, uid: number) {
  return (group: ReturnType<typeof groupsWith>[number]): BotCourseGroup =>
    ({ id: group.id, name: group.name, is_founder: Number(isFounder(group, uid)), is_manager: Number(findGroupMember(data, group.id, uid)?.manager ?? false) })
}

/** Groups to which the member can relay a course. */
export function managedGroups(call: Call): BotCourseGroup[] {
  const { uid } = signedIn(call)
  return groupsWith(call.data, uid).filter(group => isManager(call.data, group, uid)).map(groupOption(call.data, uid))
}

/** Groups from which the member can import messages: those in which they may post. */
export function sourceGroups(call: Call): BotCourseGroup[] {
  const me = signedIn(call)
  return groupsWith(call.data, me.uid).filter(({ id }) => !postingRestriction(call.data, openConversation(call.data, me, 'group', id))).map(groupOption(call.data, me.uid))
}

/** Returns false for texts that consist of emojis only, since they can't be items of a course. */
const hasText = (message: Message) => message.highmode > kinds.text || htmlToPlainText(message.message) !== ''

/**
 * Opens the group for preview and import, and refuses both where the member may not post.
 */
function sourceConversation(call: Call) {
  const conversation = openConversation(call.data, subscriberOf(call), 'group', whole(call.params.gid))
  const reason = postingRestriction(call.data, conversation)
  if (reason)
    throw new Refusal(reason)
  return conversation
}

/**
 * A page of importable messages, the newest first. Skips empty pages, which the app would take for the end of the list.
 */
function importableBefore(data: Data, conversation: Conversation, id: number, rows: number): [messages: Message[], more: boolean] {
  // Fetches one row more than the page holds: with 50 rows, a 51st means that more follow. After
  // the reversal the extra row is the oldest, so the slice drops it.
  const found = messagesBefore(data, conversation, id, rows + 1, importableKinds).reverse()
  const page = found.slice(0, rows)
  const importable = page.filter(hasText)
  const more = found.length > rows
  // Continues from the last row of the page, not from the last importable message, since there is
  // none here. If the newest 60 messages are emojis, the first page of 50 is skipped and the
  // second call returns what remains after the other 10.
  return more && !importable.length ? importableBefore(data, conversation, page.at(-1)!.id, rows) : [importable, more]
}

/** Messages of a group that can be imported, the newest first. */
export function previewGroup(call: Call): GroupMessages {
  const { data, params } = call
  const conversation = sourceConversation(call)
  // A limit of 0 gives a full page, and 200 is cut to 50.
  const rows = Math.min(MAX_PAGE_SIZE, whole(params.limit) || MAX_PAGE_SIZE)
  const [messages, has_more] = importableBefore(data, conversation, whole(params.before_id), rows)
  return {
    messages: messages.map((message) => {
      const { id, uid, preview, addtime } = message
      const sender = findMember(data, uid)
      return { id, type: itemContentOf(message).type, preview, nickname: sender ? nameFor(data, conversation.me, sender, conversation.cid) : '', dateline: addtime }
    }),
    has_more,
  }
}

/** Appends messages to a course in the order of the chat. Returns their number. */
export function importFromGroup(call: Call): number {
  const { data, params } = call
  const { cid } = sourceConversation(call)
  const { id, items } = ownCourse(call, params.course_id)
  // The ids come from the request and may name messages that the preview left out, so the text
  // filter has to run again.
  const selected = selectedMessages(data, cid, listIn(params.msg_ids).map(whole), importableKinds).filter(hasText)
  checkItemCount(items.length + selected.length)
  // The relay treats the text of items marked 'group_import' as chat HTML and that of others as
  // plain text, so this mark decides how an item is sent.
  const added = selected.map((message): RecordedItem => ({ ...itemContentOf(message), is_teaser: 0, src: 'group_import', src_msg_id: message.id }))
  data.change(recordedCourses, { id }, { items: [...items, ...added] })
  return added.length
}

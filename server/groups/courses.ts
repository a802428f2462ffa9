/*
 * Serves the courses of a group: ordered lists of entries that anyone admitted can read and the
 * group's managers can write. Both writers, saveCourse and importChat, pass through
 * managedToolGroup before they change a row. They store the whole entry list together with
 * lastEntry, the highest entry id handed out so far, so the two must always be written in one
 * change. Chat messages become entries through entryOf, which the preview and the import share, so
 * that a manager sees beforehand what will be stored.
 */
import { desc, eq } from 'drizzle-orm'
import type { ChatEntry, ChatPreviewReply, CourseBody, CourseItem, CourseKind, CourseListReply, CourseRefusal, CourseReply } from '../../src/page-group/courses/courses.dto'
import { kinds } from '../../src/shared/chat'
import { htmlToPlainText } from '../../src/shared/chat/chatText'
import { attachmentPath, attachmentUrl } from '../base/addresses'
import type { Data } from '../base/database'
import { messagesBefore, openConversation } from '../chat/conversations'
import { checkItemCount, importableKinds, itemContentOf, readItems, selectedMessages, uploadFinder } from '../chat/courseItems'
import type { Message } from '../data/conversations'
import type { Course, CourseEntry } from '../data/courses'
import { courses } from '../data/courses'
import { findGroupMember, isManager } from '../data/groups'
import { findMember } from '../data/members'
import type { Call } from '../routing'
import { parseFields, idsIn, isRecord, Refusal, signedIn, text, whole } from '../routing'
import { managedToolGroup, namedGroup, toolGroup, withActiveTools } from './access'

const MAX_TITLE_LENGTH = 80
/**
 * Also the page size when the request gives no limit or 0.
 */
const MAX_PAGE_SIZE = 50

/** the value of `course_share_access` if only members of the group may open courses */
const MEMBERS_ONLY = 1

/** Kinds of messages that can be imported as entries. */
const entryKinds = [...importableKinds, kinds.linkCard]

export function courseList(call: Call): CourseListReply {
  const { data } = call
  const { me, group } = toolGroup(call, call.params.gid)
  const manages = isManager(data, group, me.uid)
  const rows = data.db.select({ id: courses.id, uid: courses.uid, title: courses.title, cover: courses.cover, dateline: courses.addtime }).from(courses)
    .where(eq(courses.gid, group.id)).orderBy(desc(courses.id)).all()
  return {
    type: 'success',
    courses: rows.map(({ uid, ...course }) => ({ ...course, creator_name: findMember(data, uid)?.nickname ?? '', can_edit: manages })),
    isManager: manages,
  }
}

/**
 * Checks existence only, not rights, so callers must check access to the course's group
 * themselves.
 */
function namedCourse({ data }: Call, id: unknown): Course {
  const course = data.find(courses, { id: whole(id) })
  if (!course)
    throw new Refusal('课程不存在或已删除', { redirect: 'back' })
  return course
}

/**
 * The group to check comes from the stored course, not from the request, so managing one group
 * gives no access to a course of another.
 */
export function managedCourse(call: Call, id: unknown): Course {
  const course = namedCourse(call, id)
  managedToolGroup(call, course.gid)
  return course
}

/** Opens a course, also for outsiders with a shared link if the group allows it. */
export function openCourse(call: Call): CourseReply | CourseRefusal {
  const { uid } = signedIn(call)
  const { gid, uid: teacher, title, cover, entries } = namedCourse(call, call.params.id)
  const { group } = withActiveTools({ group: namedGroup({ data: call.data, params: { gid } }) })
  // The refusal is returned rather than thrown, so that the reply can carry the teacher's uid.
  if (group.course_share_access === MEMBERS_ONLY && !findGroupMember(call.data, gid, uid))
    return { type: 'error', errcode: 'course_share_member_only', lecturer_uid: teacher }
  return { type: 'success', course: { title, cover, cover_path: attachmentPath(cover) }, items: entries, canEdit: isManager(call.data, group, uid) }
}

/**
 * Turns submitted items into entries and keeps the id and date of those the course already has.
 * With known ids 1 and 2 and lastEntry 2, submitting the second entry and a new one gives ids 2
 * and 3 and lastEntry 3.
 */
function readEntries(call: Call, uid: number, given: unknown, { entries: known, lastEntry }: Pick<Course, 'entries' | 'lastEntry'>) {
  const { nickname = '', avatar = '' } = findMember(call.data, uid) ?? {}
  // Later pairs win in a Map, so the saving member's present nickname and avatar replace older
  // snapshots of the same uid.
  const authors = new Map([...known, { snapshot_uid: uid, snapshot_nickname: nickname, snapshot_avatar: avatar }]
    .map(({ snapshot_uid, snapshot_nickname, snapshot_avatar }) => [snapshot_uid, { snapshot_uid, snapshot_nickname, snapshot_avatar }]))

  // Matched entries are taken out of this copy, so equal entries keep separate ids: two equal
  // texts with ids 4 and 7 get 4 and 7 again, and a third one gets a new id.
  const left = [...known]
  const entries = readItems(call, uid, given, known).map(({ type, body, item }): CourseEntry => {
    // Entries are matched by content, not by id, so an edited text counts as a new entry.
    const before = left.findIndex(entry => entry.type === type && (type === 'text' ? entry.body.text === body.text : entry.body.url === body.url))
    const [same] = before < 0 ? [] : left.splice(before, 1)
    // Only the uid is taken from the item, never a name or avatar. An unknown uid becomes that of
    // the saving member, who is always in the map.
    const author = authors.get(whole(item.snapshot_uid)) ?? authors.get(uid)!
    return { id: same?.id ?? ++lastEntry, type, body, ...author, msg_dateline: same?.msg_dateline ?? Math.max(0, whole(item.msg_dateline)) }
  })
  return { entries, lastEntry }
}

/** Creates or changes a course and returns its id. */
export function saveCourse(call: Call): number {
  const { data, params } = call
  const known = whole(params.id) ? managedCourse(call, params.id) : undefined
  // For an existing course its own group takes precedence over a gid in the request.
  const { me, group } = managedToolGroup(call, known?.gid ?? params.gid)
  const given = parseFields(params.data)
  const title = text(given.title)
  if (!title || title.length > MAX_TITLE_LENGTH)
    throw new Refusal(title ? `标题最多${MAX_TITLE_LENGTH}个字` : '请填写标题')
  const path = text(given.cover)
  const cover = path && attachmentUrl(attachmentPath(path))
  // An unchanged cover skips the lookup, which uses the saving member's uid; that may be another
  // manager than the one who set the cover.
  if (cover && cover !== known?.cover)
    uploadFinder(call, me.uid)(cover, 'image')
  const fields = { title, cover, ...readEntries(call, me.uid, given.items, known ?? { entries: [], lastEntry: 0 }) }
  if (known)
    data.change(courses, { id: known.id }, fields)
  return known?.id ?? data.add(courses, { ...fields, gid: group.id, uid: me.uid }).id
}

/** A link card in the serialized form that text entries of a course hold. */
function cardText(value: unknown): string {
  const card = isRecord(value) ? value : {}
  // Lengths are in UTF-8 bytes, not characters: "课程" becomes s:6:"课程";. They must be taken after
  // the text is cleaned.
  const quoted = (word: string) => `s:${Buffer.byteLength(word)}:"${word}";`
  const fields = ['page', 'title', 'desc', 'cover', 'type', 'style', 'extra', 'fromUser']
    // '";' ends a value, so it must not occur within one.
    .map(name => quoted(name) + quoted(text(card[name]).replace(/\s+/g, ' ').replaceAll('";', '" ')))
  return `a:${fields.length}:{${fields.join('')}}`
}

/** The plain text of a message. Texts with emojis or "<" stay HTML. */
function textForDisplay(html: string): string {
  const words = htmlToPlainText(html)
  // A result containing "<" is therefore always HTML, never plain text.
  return html.includes('<img') || words.includes('<') ? html : words
}

/**
 * Link cards become text entries, so they must be caught before itemContentOf handles the rest.
 */
function contentOf(message: Message): { type: CourseKind, body: CourseBody } {
  if (message.highmode === kinds.linkCard)
    return { type: 'text', body: { text: cardText(message.special?.value) } }
  const { type, body } = itemContentOf(message)
  return { type, body: type === 'text' ? { text: textForDisplay(body.text!) } : body }
}

/** Converts a message to an entry. The author has the nickname of the group, not a remark of the importing manager. */
function entryOf(data: Data, gid: number, message: Message): CourseItem & { type: CourseKind, body: CourseBody } {
  const { uid, addtime } = message
  const member = findMember(data, uid)
  return {
    ...contentOf(message),
    snapshot_uid: uid,
    snapshot_nickname: findGroupMember(data, gid, uid)?.nickname || member?.nickname || '',
    snapshot_avatar: member?.avatar ?? '',
    msg_dateline: addtime,
  }
}

/** Messages of the group that can be imported, the newest first. */
export function previewChat(call: Call): ChatPreviewReply {
  const { data, params } = call
  const { me, group } = managedToolGroup(call, params.gid)
  const conversation = openConversation(data, me, 'group', group.id)
  const rows = Math.min(MAX_PAGE_SIZE, whole(params.limit) || MAX_PAGE_SIZE)
  // One message more than the page is fetched to learn whether older ones exist. With 50 rows, a
  // 51st sets has_more and is cut off below.
  const found = messagesBefore(data, conversation, whole(params.before_id), rows + 1, entryKinds).reverse()
  return {
    type: 'success',
    messages: found.slice(0, rows).map((message): ChatEntry => ({ ...entryOf(data, group.id, message), id: message.id, dateline: message.addtime })),
    has_more: found.length > rows,
  }
}

/** Appends messages to a course in the order of the chat. Returns their number. */
export function importChat(call: Call): number {
  const { data, params } = call
  const { id, gid, entries, lastEntry } = managedCourse(call, params.course_id)
  const selected = selectedMessages(data, gid, idsIn(params.mids), entryKinds)
  // Counts old and new entries together, before anything is written.
  checkItemCount(entries.length + selected.length)
  // Ids continue after lastEntry: from 5, three messages get 6, 7 and 8, and 8 is stored.
  const added = selected.map((message, index): CourseEntry => ({ ...entryOf(data, gid, message), id: lastEntry + index + 1 }))
  data.change(courses, { id }, { entries: [...entries, ...added], lastEntry: lastEntry + added.length })
  return added.length
}

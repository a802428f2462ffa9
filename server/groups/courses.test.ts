// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { UploadResult } from '../../src/core/uploads.dto'
import type { ChatPreviewReply, CourseItem, CourseListReply, CourseReply } from '../../src/page-group/courses/courses.dto'
import type { OrvaneServer } from '../app'
import { courses } from '../data/courses'
import { groups } from '../data/groups'
import { type Phone, start } from '../testing'

/** Member 4 is the founder, 1 a manager, 2 an ordinary member; 9 is not in the group. */
const gid = 102

let app: OrvaneServer
let founder: Phone
let manager: Phone
let member: Phone
let stranger: Phone
// The phones come back in the order of the uids passed to `start`.
beforeEach(() => {
  [app, founder, manager, member, stranger] = start(4, 1, 2, 9)
})

/**
 * `atob` returns one character per byte, which `charCodeAt` turns back into numbers for the
 * upload.
 */
const png = Uint8Array.from(atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='), char => char.charCodeAt(0))
const text = (words: string) => ({ type: 'text', body: { text: words } })
/**
 * Id 0 creates a course, any other id changes that one. The course travels as JSON text inside the
 * form, and `fields` may replace the default title and cover.
 */
const save = (phone: Phone, id: number, items: object[], fields = {}) =>
  phone.post<{ id: number, type: string }>('group/course_save', { gid, id, data: JSON.stringify({ title: '插花', cover: '', items, ...fields }) })
const open = (phone: Phone, id: number) => phone.get<CourseReply>('group/course_detail', { gid, id })
/**
 * Read anew at each call, and fails at once if the group has no sample course.
 */
const sampleId = () => app.data.find(courses, { gid })!.id

it('keeps the ids of entries that are reordered, since phones remember played ones by id', async () => {
  const { items, course } = await open(founder, sampleId())
  // The entries are sent back without their ids, reversed and behind a new one, so the server has
  // to recognise them by their contents.
  const moved = [text('新的开头'), ...items.map(({ id: _id, ...item }) => item).reverse()]
  expect(await save(manager, sampleId(), moved, { cover: course.cover_path })).toMatchObject({ type: 'success', id: sampleId() })
  const after = await open(member, sampleId())
  // With three entries the new one gets id 4 and the others keep theirs, which gives 4, 3, 2, 1.
  expect(after.items.map(({ id }) => id)).toEqual([items.length + 1, ...items.map(({ id }) => id).reverse()])
  expect(after.items.slice(1)).toEqual([...items].reverse())
  // New entries get the editing manager as their author.
  expect(after.items[0]).toMatchObject({ snapshot_uid: 1, snapshot_nickname: expect.stringMatching(/./) })
  // The form sends the cover as a path, while the reply shows it as an address; both must still
  // mean the same picture.
  expect(after.course.cover).toBe(course.cover)
})

it('accepts only files that the editing manager has uploaded', async () => {
  const upload = async (phone: Phone) => (await phone.upload<{ message: UploadResult }>('attach/upload', png, { type: 'image', resfrom: 'group-course' })).message
  // Two uploads of the same bytes, so that nothing but the uploader tells them apart.
  const [own, foreign] = [await upload(founder), await upload(member)]
  const image = ({ url }: Pick<UploadResult, 'url'>, type = 'image') => ({ type, body: { url } })
  // Three refusals: an image uploaded by someone else, an own image passed off as a voice
  // recording, and an address outside the uploads.
  for (const item of [image(foreign), image(own, 'voice'), image({ url: 'https://elsewhere.test/spy.png' })])
    expect(await save(founder, 0, [item])).toMatchObject({ type: 'error' })
  expect(await save(founder, 0, [], { cover: foreign.path })).toMatchObject({ type: 'error' })
  // An entry whose address is still empty may be saved, and comes back empty.
  const { id } = await save(founder, 0, [image(own), image({ url: '' })], { cover: own.path })
  const { items, course } = await open(founder, id)
  expect([items.map(({ body }) => (body as { url: string }).url), course.cover]).toEqual([[own.url, ''], own.url])
})

it('imports messages in the order of the chat', async () => {
  const post = (phone: Phone, message: string) => phone.post<{ message: { id: number } }>('dialog/postchat', { cid: gid, type: 'group', highmode: 0, message })
  const first = await post(member, '<p>剪枝要斜着剪</p><p>1 &amp; 2</p>')
  const second = await post(manager, '每天换水')

  // `before_id` is exclusive, so one more than the second message's id makes the preview start
  // with that message. It runs from new to old, and `has_more` tells that the chat goes back
  // further than these two.
  const { messages, has_more } = await founder.get<ChatPreviewReply>('group/course_chat_preview', { gid, limit: 2, before_id: second.message.id + 1 })
  expect([messages.map(({ id }) => id), has_more]).toEqual([[second.message.id, first.message.id], true])

  const { id } = await save(founder, 0, [text('开场')])
  // Named in the wrong order on purpose; the import has to restore the order of the chat.
  const mids = [second.message.id, first.message.id].join(',')
  expect(await founder.post('group/course_import', { course_id: id, gid, mids })).toEqual({ type: 'success', imported: 2 })
  // Imported entries continue the numbering after the existing one. Paragraphs become lines and
  // entities become characters, and the author is whoever wrote the message, not the founder who
  // imports it.
  expect((await open(founder, id)).items).toMatchObject([
    { id: 1, body: { text: '开场' } },
    { id: 2, body: { text: '剪枝要斜着剪\n1 & 2' }, snapshot_uid: 2, msg_dateline: expect.any(Number) },
    { id: 3, body: { text: '每天换水' }, snapshot_uid: 1 },
  ] satisfies Partial<CourseItem>[])
})

it('opens a shared course to outsiders if the group allows it, and lets only managers edit it', async () => {
  const id = sampleId()
  expect(await stranger.post('groupmaterial/isOpen', { gid })).toEqual({ status: 1 })
  // The stranger may read this course but not edit it, and the list of courses stays closed to
  // them all the same.
  expect(await open(stranger, id)).toMatchObject({ type: 'success', canEdit: false })
  expect(await stranger.get('group/course_list', { gid })).toMatchObject({ type: 'error' })
  // From here on the same address is refused to outsiders, with an error code of its own and the
  // uid of the founder, while members can still open it.
  app.data.change(groups, { id: gid }, { course_share_access: 1 })
  expect(await open(stranger, id)).toEqual({ type: 'error', errcode: 'course_share_member_only', lecturer_uid: 4 })
  expect(await open(member, id)).toMatchObject({ type: 'success' })

  // An ordinary member is refused all four ways of managing courses. The course must survive this,
  // since the manager deletes it afterwards.
  expect(await save(member, id, [])).toMatchObject({ type: 'error' })
  expect(await member.post('group/course_delete', { id })).toMatchObject({ type: 'error' })
  expect(await member.post('group/course_import', { course_id: id, gid, mids: '1' })).toMatchObject({ type: 'error' })
  expect(await member.get('group/course_chat_preview', { gid })).toMatchObject({ type: 'error' })
  expect(await manager.post('group/course_delete', { id })).toMatchObject({ type: 'success' })
  // The sample course was the group's only one, so the list is now empty.
  expect(await member.get<CourseListReply>('group/course_list', { gid })).toEqual({ type: 'success', courses: [], isManager: false })
})

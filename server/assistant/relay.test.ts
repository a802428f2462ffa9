/*
 * Tests the relay of recorded courses through the app's requests. Member 2 creates courses, fills
 * and schedules them; then the tests move a simulated clock forward and run the relay job by hand,
 * comparing the messages that arrive in each group. Only Date is faked, so promises and real
 * timers work as usual. The data lives in a temporary folder, which lets a test reopen the server
 * in the middle of a round, and the folder is deleted after each test so that the next one starts
 * afresh.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { UploadResult } from '../../src/core/uploads.dto'
import type { BotCourseDetail, GroupMessages } from '../../src/page-botcourse/botcourse.dto'
import { createApp, type OrvaneServer } from '../app'
import { DAY } from '../base/dates'
import { assistants } from '../data/assistant'
import { groupChatKey } from '../data/conversationKeys'
import { messages } from '../data/conversations'
import { groupMembers, groups } from '../data/groups'
import { recordedCourses } from '../data/recordedCourses'
import { work } from '../jobs/relay'
import { phone, type Phone } from '../testing'

/** The member manages the first two groups, is an ordinary member of the third and not in the last. */
const [own, managed, joined, foreign] = [104, 102, 101, 105]
/**
 * Matched partially, so the tests don't depend on the wording of a refusal.
 */
const REFUSED = { type: 'error' }
const png = Uint8Array.from(atob('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='), char => char.charCodeAt(0))

/**
 * Created once, because every restart has to find the data under the same path.
 */
const folder = mkdtempSync(join(tmpdir(), 'orvane-relay-'))
let app: OrvaneServer
let teacher: Phone

/**
 * Reopens the app on the same folder, so only saved state survives. The phone belongs to one app
 * instance and must be made anew; on the first call there is no app to close yet.
 */
function restart() {
  app?.data.close()
  app = createApp({ folder })
  teacher = phone(app, 2)
}

beforeEach(() => {
  // A Friday, 30 seconds before the start time that `plan` uses; its weekday '5' stands for
  // Friday.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2031-03-07T07:59:30') })
  restart()
  app.data.remove(assistants, { uid: 2 })
  // Leaves `proUntil` unset, so the member has the basic quotas of 3 courses and 3 groups.
  app.data.add(assistants, { uid: 2, plan: 'yearly', expires: Date.now() / 1000 + DAY })
  app.data.change(groupMembers, { gid: managed, uid: 2 }, { manager: true })
})
afterEach(() => {
  vi.useRealTimers()
  app.data.close()
  rmSync(folder, { recursive: true, force: true })
})

const text = (words: string, fields = {}) => ({ type: 'text', body: { text: words }, is_teaser: 0, src: 'manual', src_msg_id: 0, ...fields })

/**
 * The course has to be saved first, since the items refer to its id.
 */
async function write(...items: object[]): Promise<number> {
  const { id } = await teacher.post<{ id: number }>('member.botcourse.save', { id: 0, title: '手冲入门', cover: '' })
  await teacher.post('member.botcourse.itemsSave', { course_id: id, items: JSON.stringify(items) })
  return id
}

/**
 * By default a single round starts on Fridays at 08:00 and sends an item every 20 seconds;
 * `fields` overrides single values.
 */
const plan = (course_id: number, fields = {}) => teacher.post('member.botcourse.scheduleSave', {
  course_id,
  weekdays: '5',
  start_time: '08:00',
  interval_sec: 20,
  loop_mode: 'full_round',
  loop_count: 1,
  loop_interval_min: 120,
  target_gids: JSON.stringify([own, managed]),
  enabled: 1,
  ...fields,
})

/** Runs the relay job every 10 s of simulated time. */
async function wait(seconds: number) {
  for (let passed = 0; passed < seconds; passed += 10) {
    // The clock moves before the job runs. From 07:59:30, `wait(30)` runs it at 07:59:40, 07:59:50
    // and 08:00:00, and only the last run finds the round due.
    vi.setSystemTime(Date.now() + 10_000)
    app.data.transaction(() => work(app))
  }
}
/**
 * The date filter leaves out older messages that the member may already have in these groups.
 */
const relayedTo = (gid: number) => app.data.rows(messages, { key: groupChatKey(gid), uid: 2 }).filter(({ addtime }) => addtime >= new Date('2031-03-07').getTime() / 1000).map(({ message }) => message)

it('sends each item once to each group and in order, across restarts of the server', async () => {
  // The second item is blank and must never be sent, nor take up an interval.
  const id = await write(text('一  二\n<三>'), text(' '), text('四'), text('五'))
  expect(await plan(id)).toMatchObject({ prime_status: 'scheduled', next_round_at: new Date('2031-03-07T08:00').getTime() / 1000 })
  restart()
  await wait(30)
  // Typed text is escaped on its way to the chat, so the angle brackets arrive as entities.
  expect(relayedTo(own)).toEqual(['一 &nbsp;二<br>&lt;三&gt;'])
  restart()
  await wait(20)
  // At 08:00:20 the second message has gone out and one is left. Saving the schedule again must
  // keep that one, which the new status reports.
  expect(await plan(id)).toMatchObject({ prime_status: 'backlog_blocked' })
  restart()
  await wait(600)
  // Ten minutes are far more than the last item needs, so a repeated item or a second round would
  // show up here.
  expect(relayedTo(own)).toEqual(['一 &nbsp;二<br>&lt;三&gt;', '四', '五'])
  expect(relayedTo(managed)).toEqual(relayedTo(own))
})

it('skips groups that the member no longer manages, and stops when the feature is switched off', async () => {
  const id = await write(text('一'), text('二'), text('三'))
  await plan(id)
  await wait(30)
  app.data.change(groupMembers, { gid: managed, uid: 2 }, { manager: false })
  // The second item falls due at 08:00:20 and reaches only the group that is still managed.
  await wait(20)
  await teacher.post('member.bot.toggle', { feature: 'auto_course', enabled: 0 })
  // The third item would be due at 08:00:40, but with the feature off the rest of the round is
  // dropped.
  await wait(60)
  expect([relayedTo(own), relayedTo(managed)]).toEqual([['一', '二'], ['一']])
  // Saving a schedule doesn't switch the feature back on. The other group has to be left out, as
  // naming it would now be refused.
  expect(await plan(id, { target_gids: [own] })).toMatchObject({ prime_status: 'gated_due' })
})

it('enforces the limits of the plan for groups and courses', async () => {
  const id = await write(text('一'))
  const refused = async (fields: object) => expect(await plan(id, fields)).toMatchObject(REFUSED)
  await refused({ target_gids: '[]' })
  await refused({ weekdays: '' })
  await refused({ target_gids: [own, joined] })
  await refused({ loop_count: 11 })
  const more = [1, 2, 3].map(number => app.data.add(groups, { uid: 2, name: `群${number}` }).id)
  // The member founded the three new groups, so the refusal comes from the number alone: four
  // groups against a quota of 3.
  await refused({ target_gids: [own, ...more] })
  // A disabled schedule may lack days and groups.
  expect(await plan(id, { target_gids: '[]', weekdays: '', enabled: 0 })).toMatchObject({ prime_status: 'disabled', next_round_at: 0 })
  // Makes the member pro for a minute, which allows 20 groups and any number of courses.
  app.data.change(assistants, { uid: 2 }, { proUntil: Math.floor(Date.now() / 1000) + 60 })
  expect(await plan(id, { target_gids: [own, ...more] })).toMatchObject({ prime_status: 'scheduled' })
  await write()
  await write()
  const fourth = await write(text('四'))
  expect(await plan(fourth)).toMatchObject({ prime_status: 'scheduled' })
  app.data.change(assistants, { uid: 2 }, { proUntil: 0 })
  // Back on the basic plan, the first course has no older ones and continues, while the fourth has
  // three and is held back.
  expect([await plan(id), await plan(fourth)]).toMatchObject([{ prime_status: 'scheduled' }, { prime_status: 'gated_due' }])
  expect(await teacher.post('member.botcourse.save', { id: 0, title: '第五门', cover: '' })).toMatchObject(REFUSED)
})

it('appends messages of a group to the course, and refuses files of others', async () => {
  const friend = phone(app, 1)
  const post = async (by: Phone, message: string, highmode = 0) => (await by.post<{ message: { id: number } }>('dialog/postchat', { cid: joined, type: 'group', highmode, message })).message.id
  const picture = (await friend.upload<{ message: UploadResult }>('attach/upload', png, { type: 'image' })).message
  const first = await post(friend, '<p>1 &amp; 2</p>')
  const second = await post(friend, picture.path, 4)
  const course_id = await write(text('自己写的'))
  const foreignPicture = { type: 'image', body: { url: picture.path } }
  // The picture belongs to the friend and isn't part of the course yet.
  expect(await teacher.post('member.botcourse.itemsSave', { course_id, items: JSON.stringify([foreignPicture]) })).toMatchObject(REFUSED)

  const { messages: offered } = await teacher.get<GroupMessages>('member.botcourse.previewGroup', { gid: joined, before_id: 0, limit: 2 })
  expect(offered).toMatchObject([{ id: second, type: 'image', preview: '[图片]' }, { id: first, type: 'text', preview: '1 & 2' }])
  const take = (gid: number, msg_ids: number[]) => teacher.post('member.botcourse.importFromGroup', { course_id, gid, msg_ids: JSON.stringify(msg_ids) })
  expect(await take(foreign, [first])).toMatchObject(REFUSED)
  // The ids are given in reverse order with an unknown one among them; the unknown one is ignored,
  // and the items below follow the chat.
  expect(await take(joined, [second, first, 1e9])).toEqual({ count: 2 })

  const { items } = await teacher.get<BotCourseDetail>('member.botcourse.detail', { id: course_id })
  expect(items).toMatchObject([{ body: { text: '自己写的' }, src_msg_id: 0 }, { body: { text: '<p>1 &amp; 2</p>' }, src_msg_id: first }, { body: { url: picture.path }, src_msg_id: second }])
  // Since the import the friend's picture is a known item of the course, so it can be saved again,
  // even in a new order.
  expect(await teacher.post('member.botcourse.itemsSave', { course_id, items: JSON.stringify([...items].reverse()) })).toMatchObject({ type: 'success' })
  expect(app.data.find(recordedCourses, { id: course_id })?.items.map(({ src_msg_id }) => src_msg_id)).toEqual([second, first, 0])
  expect(await friend.get('member.botcourse.detail', { id: course_id })).toMatchObject(REFUSED)
})

it('imports 2,000 messages, skips those with emojis only, and saves further edits', async () => {
  const id = await write(text('自己写的'))
  const line = { key: groupChatKey(own), uid: 2, highmode: 1, addtime: 1, preview: '' }
  const message = `<p>${'水温九十二度，'.repeat(20)}</p>`
  const mids = Array.from({ length: 2000 }, () => app.data.add(messages, { ...line, message }).id)
  // More emoji messages than fit on a page of 50, and all newer than the texts.
  for (let faces = 0; faces < 60; faces++)
    app.data.add(messages, { ...line, message: '<img class="layim-chat-face" src="/smile.gif">' })

  const newest = await teacher.get<GroupMessages>('member.botcourse.previewGroup', { gid: own, before_id: 0, limit: 50 })
  // The first 50 rows hold only emojis and are skipped; the next 50 hold 10 more and then the
  // newest text.
  expect([newest.messages[0]?.id, newest.has_more]).toEqual([mids.at(-1), true])
  expect(await teacher.post('member.botcourse.importFromGroup', { course_id: id, gid: own, msg_ids: JSON.stringify(mids) })).toEqual({ count: 2000 })
  const { items } = await teacher.get<BotCourseDetail>('member.botcourse.detail', { id })
  expect(await teacher.post('member.botcourse.itemsSave', { course_id: id, items: JSON.stringify([...items, text('再写一句')]) })).toMatchObject({ type: 'success' })
  // One item written at first, 2,000 imported and one added at the end.
  expect(app.data.find(recordedCourses, { id })?.items).toHaveLength(2002)
})

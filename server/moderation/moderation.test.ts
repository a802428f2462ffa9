// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { NearsReply } from '../../src/components/members/nears/nears.dto'
import type { DetectPage, DetectRows } from '../../src/pages/detect/index/detect.dto'
import type { OrvaneServer } from '../app'
import { comments } from '../data/comments'
import { messages } from '../data/conversations'
import { moments } from '../data/moments'
import { nearbyProfiles, nearbyReviews, positions } from '../data/nearby'
import { type Phone, start } from '../testing'

/**
 * In these tests lin (uid 1) is the reviewer, chen (uid 2) writes most of what is reviewed, and
 * amy (uid 3) sees what other members see.
 */
let app: OrvaneServer
let lin: Phone
let chen: Phone
let amy: Phone

// Starting anew before each test keeps flagged texts and decisions of one test out of the lists of
// the next.
beforeEach(() => {
  [app, lin, chen, amy] = start(1, 2, 3)
})

/**
 * The tests take the first row for the latest entry, so they rely on the newest coming first.
 */
async function rows<Key extends keyof DetectRows>(key: Key, page = 1): Promise<DetectRows[Key][]> {
  return (await lin.get<DetectPage<DetectRows[Key]>>(`detect/${key}`, { page })).list
}

/**
 * Expects success itself. Steps that should be refused post directly instead.
 */
async function decide(key: keyof DetectRows, id: number, op: string, reason = '') {
  expect(await lin.post(`detect/${key}`, { id, op, reason })).toMatchObject({ type: 'success' })
}

/**
 * The cid of a private chat is the other member's uid, so chen reads the chat with 3, and amy the
 * one with 2.
 */
const lastMessage = async (of: Phone) => (await of.get<{ messages: { message: string }[] }>('dialog', { type: 'normal', cid: of === chen ? 3 : 2 })).messages.at(-1)!.message
/**
 * Serialized as a whole, so that a test can look for a reason without knowing the structure of the
 * notice.
 */
const notices = async (of: Phone) => JSON.stringify(await of.get('dialog', { type: 'task_notice', cid: 0 }))

it.each(['text', 'nears', 'moment', 'comment'] as const)('restricts the review of "%s" to reviewers', async (key) => {
  const [row] = await rows(key)
  expect(await chen.get(`detect/${key}`)).toMatchObject({ type: 'error', redirect: '' })
  // No list knows all of these operations; "agree", for one, doesn't exist for texts. The same
  // message each time shows that permission is checked before the operation is looked up.
  for (const op of ['confirm', 'agree', 'refuse', 'passed', 'remove'])
    expect(await chen.post(`detect/${key}`, { id: row!.id, op })).toMatchObject({ type: 'error', message: '您无权作此操作' })
  // The row must come back unchanged, which proves that none of the refused posts had an effect.
  expect(await rows(key)).toContainEqual(row)
})

it('filters forbidden words at once, and suspicious ones after the reviewer has confirmed', async () => {
  const post = (message: string) => chen.post('dialog/postchat', { type: 'normal', cid: 3, highmode: 0, message })
  // The four forbidden characters become four asterisks, while the markup after them has to
  // survive the filtering.
  await post('刷单返利，<b>日入三百</b>')
  expect(await lastMessage(amy)).toBe('****，<b>日入三百</b>')
  const [certain] = await rows('text')
  // The url is empty because lin takes no part in this chat, yet raw still carries the message.
  // Status 0 shows that automatic filtering doesn't settle the entry.
  expect(certain).toMatchObject({ uid: 2, Result: 1, status: 0, sourceType: 'message', url: '', raw: { chatid: expect.any(Number) } })
  await decide('text', certain!.id, 'except')
  expect(await lastMessage(amy)).toBe('刷单返利，<b>日入三百</b>')

  await post('中奖了！')
  // A mere suspicion leaves the message as written until someone confirms it.
  expect(await lastMessage(amy)).toBe('中奖了！')
  const [suspicion] = await rows('text')
  expect(suspicion).toMatchObject({ Result: 2, filtration: '**了！' })
  await decide('text', suspicion!.id, 'confirm', '请勿传播虚假信息')
  expect(await lastMessage(amy)).toBe('**了！')
  // Amy's open chat has to learn of the replacement through an event, not just on the next load.
  expect(amy.events).toContainEqual(expect.objectContaining({ type: 'updatemessage', raw: expect.objectContaining({ message: '**了！' }) }))
  expect(await notices(chen)).toContain('请勿传播虚假信息')
  // Confirming has set the status to 1, so a later decision no longer finds an open entry.
  expect(await lin.post('detect/text', { id: suspicion!.id, op: 'except' })).toMatchObject({ type: 'error' })
})

it('filters moments and comments too', async () => {
  await chen.post('album/post', { savealbum: 'true', data: { content: '代开发票', insquare: 1 }, thumbs: [] })
  const read = async () => (await amy.get<{ albums: { id: number, content: string, comments: { content: string } }[] }>('album')).albums[0]!
  const { id: aid } = await read()
  await chen.post('comment/post', { data: { aid, type: 'album', content: '代开发票' } })
  expect(await read()).toMatchObject({ content: '****', comments: { content: '****' } })
  // The two newest entries are the moment and its comment, and each has to be restored by itself.
  for (const { id } of (await rows('text')).slice(0, 2))
    await decide('text', id, 'except')
  expect(await read()).toMatchObject({ content: '代开发票', comments: { content: '代开发票' } })
})

it('does not restore a recalled message', async () => {
  const { message: { id } } = await chen.post<{ message: { id: number } }>('dialog/postchat', { type: 'normal', cid: 3, highmode: 0, message: '中奖了' })
  expect(await chen.post('dialog/cancelchat', { mid: id })).toMatchObject({ type: 'success' })
  // The word is only suspicious, so the entry is still open when the message is recalled.
  const [row] = await rows('text')
  expect(row!.raw).toEqual({ id: 0 })
  // The decision succeeds, but the recall notice must stay: the stored text is no longer the
  // original that the filtered version would replace.
  await decide('text', row!.id, 'confirm')
  expect(app.data.find(messages, { id })!.message).toContain('撤回了一条消息')
})

it('hides rejected comments from others, and escapes their HTML', async () => {
  const aid = app.data.rows(moments, { uid: 1, insquare: true, status: 1 })[0]!.id
  const read = async (of: Phone) => (await of.get<{ comments: { id: number, datetime: string }[], album: { comment: number } }>('album/detail', { aid }))
  // Taken before the comment is posted, so that the later comparison proves that a hidden comment
  // isn't counted either.
  const before = (await read(amy)).album.comment
  await chen.post('comment/post', { data: { aid, type: 'album', content: '<img src=x onerror=alert(1)>' } })
  const [row] = await rows('comment')
  // A new comment is visible at once with status 1, and the reviewer gets its HTML escaped.
  expect(row).toMatchObject({ status: 1, content: '&lt;img src=x onerror=alert(1)&gt;', sourceUrl: `album/detail?aid=${aid}&cid=${row!.id}` })

  // Refusing accepts only status 0, so the comment has to be taken down first: 1 becomes 0, then
  // -1.
  await decide('comment', row!.id, 'offshelf')
  await decide('comment', row!.id, 'refuse', '与内容无关')
  expect((await read(amy)).comments.some(({ id }) => id === row!.id)).toBe(false)
  expect((await read(amy)).album.comment).toBe(before)
  // The author still sees the refused comment, with its state in place of the date.
  expect((await read(chen)).comments[0]).toMatchObject({ id: row!.id, datetime: '已拒绝' })
  expect(await notices(chen)).toContain('与内容无关')

  // Approval works from -1 too, without a detour through 0.
  await decide('comment', row!.id, 'passed')
  expect((await read(amy)).comments[0]!.id).toBe(row!.id)
  await decide('comment', row!.id, 'remove')
  expect(app.data.find(comments, { id: row!.id })).toBeUndefined()
})

it('pins approved moments, and rejects only pending ones', async () => {
  const aid = app.data.rows(moments, { uid: 2, insquare: true, status: 1 })[0]!.id
  const first = async () => (await amy.get<{ albums: { id: number }[] }>('album')).albums[0]!.id
  expect(await chen.post('album/setTop', { aid, status: 2 })).toMatchObject({ type: 'error' })
  expect(await lin.post('album/setTop', { aid, status: 2 })).toMatchObject({ type: 'success' })
  expect(await first()).toBe(aid)
  // The moment has status 1, and only pending ones can be refused.
  expect(await lin.post('detect/moment', { id: aid, op: 'refuse' })).toMatchObject({ type: 'error' })

  // Going back to pending costs the moment its top place, and it can't be pinned again until it is
  // approved.
  await lin.post('album/audit', { aid, status: 0 })
  expect(await first()).not.toBe(aid)
  expect(await lin.post('album/setTop', { aid, status: 2 })).toMatchObject({ message: '请先审核该动态' })
  await decide('moment', aid, 'refuse')
  expect(app.data.find(moments, { id: aid })!.status).toBe(-1)
})

it('refuses a decision on an outdated profile, and hides a rejected member until the next approval', async () => {
  const profile = { uid: 2, nickname: '陈默', occupation: '潜水员' }
  app.data.add(nearbyProfiles, profile)
  // The old position is removed first, so that lin is left with just this one.
  app.data.remove(positions, { uid: 1 })
  app.data.add(positions, { uid: 1, lat: 30.25, lng: 120.15 })
  const save = () => chen.post('ranking/nearby', { saveprofile: 'true', profile: { ...profile, gender: 1, birthyear: 1990, birthmonth: 3, birthday: 5, height: 180, weight: 70 } })
  // Tells three cases apart: the occupation when the profile is shown, an empty string when the
  // member is listed without it, and undefined when the member isn't listed at all.
  const shown = async () => (await lin.post<NearsReply>('ranking/nears', { pagesize: 15 })).members.find(({ url }) => url.endsWith('uid=2'))?.occupation

  await save()
  expect(await shown()).toBe('')
  const [old] = await rows('nears')
  // Saving again replaces the review, so the id fetched before must no longer be accepted.
  await save()
  expect(await lin.post('detect/nears', { id: old!.id, op: 'agree' })).toMatchObject({ type: 'error' })
  await decide('nears', (await rows('nears'))[0]!.id, 'agree')
  expect(await shown()).toBe('潜水员')

  await decide('nears', (await rows('nears'))[0]!.id, 'refuse')
  expect(await shown()).toBeUndefined()
  // A new save alone doesn't bring a refused member back into the list.
  await save()
  expect(await shown()).toBeUndefined()
  // Removing the profile lifts the hiding, so chen is listed again but without an occupation.
  await decide('nears', (await rows('nears'))[0]!.id, 'remove')
  expect(await shown()).toBe('')
  // However often the profile was saved, one review remains for the member.
  expect(app.data.count(nearbyReviews, { uid: 2 })).toBe(1)
})

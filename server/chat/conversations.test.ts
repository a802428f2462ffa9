// @vitest-environment node
import sharp from 'sharp'
import { beforeEach, describe, expect, it } from 'vitest'
import type { UploadResult } from '../../src/core/uploads.dto'
import type { ChatMessage, DialogRow } from '../../src/shared/chat'
import type { OrvaneServer } from '../app'
import { messages } from '../data/conversations'
import { memberSettings } from '../data/members'
import { providers } from '../data/providers'
import { blocks } from '../data/relations'
import { type Phone, phone, start } from '../testing'

interface Page { messages: ChatMessage[], firstid: number, count: number }

let app: OrvaneServer
let lin: Phone
let chen: Phone

beforeEach(() => {
  [app, lin, chen] = start(1, 2)
})

/**
 * In a private chat cid is the other member's id, so the same conversation is 2 for Lin and 1 for
 * Chen. A group has the same id for everybody.
 */
const toChen = { cid: 2, dialogtype: 'normal' }
const toLin = { cid: 1, dialogtype: 'normal' }
const hikers = { cid: 101, dialogtype: 'group' }

/**
 * For messages that must be accepted: the check of the status fails right here if one isn't. Tests
 * of refusals call the route themselves.
 */
async function post(from: typeof lin, where: object, message = '<p>你好</p>'): Promise<ChatMessage> {
  const reply = await from.post<{ status: number, message: ChatMessage }>('dialog.postchat', { ...where, highmode: 1, message })
  expect(reply).toMatchObject({ status: 1 })
  return reply.message
}

async function row(of: typeof lin, cid: number): Promise<DialogRow | undefined> {
  return (await of.get<{ dialogs: DialogRow[] }>('appmaindialogs')).dialogs.find(dialog => dialog.cid === cid)
}

describe('messages', () => {
  it('are pushed with the title and ids that the receiver knows', async () => {
    const { id } = await post(lin, toChen)
    // The receiver gets the sender's id as dialogid, because that is the cid under which Chen
    // knows this chat.
    expect(chen.events).toMatchObject([{ type: 'dialog', dialogtype: 'normal', dialogid: 1, mid: id, title: '林晓雨', raw: { uid: 1, touid: 2, isread: 0 } }])
    expect(lin.events).toEqual([])
  })

  it('are marked as coming from a provider, in the event and in the list', async () => {
    app.data.add(providers, { uid: 1 })
    await post(lin, toChen)
    await post(lin, hikers)
    // Lin wrote both messages, but only the private chat carries the mark. In the list, the
    // provider is joined through the member on the other side, whom a group doesn't have.
    expect(chen.events.map(({ is_s }) => is_s)).toEqual([1, 0])
    expect([await row(chen, 1), await row(chen, 101)]).toMatchObject([{ is_s: 1 }, { is_s: 0 }])
  })

  it('are paged back to the first one without gaps or duplicates', async () => {
    const amy = { cid: 3, dialogtype: 'normal' }
    let page = await lin.get<Page>('dialog', amy)
    const ids = page.messages.map(message => message.id)
    // Each round asks for messages before the firstid of the previous page, until a page comes
    // back empty. Older pages go in front to keep the ids ascending.
    while ((page = await lin.get<Page>('dialog', { ...amy, getchat: 'yes', firstid: page.firstid })).count)
      ids.unshift(...page.messages.map(message => message.id))
    // Comparing with the stored rows in order reveals gaps, duplicates and wrong sorting alike.
    expect(ids).toEqual(app.data.rows(messages, { key: 'normal1-3' }).map(message => message.id))
  })

  // Each row has the written HTML and what must be stored. The open tag has no ">", so it is
  // handled as text and its bracket escaped. The foreign picture has the right class but fails the
  // check of its address. Entities stay as they are, since the input is already HTML and escaping
  // "&" again would show "&lt;" to the reader.
  it.each([
    ['a picture that would run a script', '<img src=x onerror=alert(1)>', '&lt;img src=x onerror=alert(1)&gt;'],
    ['an open tag', '<p>a<svg/onload=alert(1) ', '<p>a&lt;svg/onload=alert(1)'],
    ['attributes', '<p style="position:fixed" onclick="x()">a<br></p>', '<p>a<br></p>'],
    ['an emoji', '<p>a<img onload="x()" class="layim-chat-face" src="/addons/velmora/static/1.gif"></p>', '<p>a<img class="layim-chat-face" src="/addons/velmora/static/1.gif"></p>'],
    ['a foreign picture disguised as an emoji', '<img class="layim-chat-face" src="https://a.b/1.gif">', '&lt;img class="layim-chat-face" src="https://a.b/1.gif"&gt;'],
    ['escaped characters', '<p>1 &lt; 2 &amp; 3</p>', '<p>1 &lt; 2 &amp; 3</p>'],
  ])('are sanitized: %s', async (_, written, kept) => {
    expect((await post(lin, toChen, written)).message).toBe(kept)
  })
})

describe('rights', () => {
  // Valid on its own, so each row below is refused because of the one thing it changes. The
  // changed fields must come after the spread to replace these.
  const text = { highmode: 1, message: '<p>a</p>' }

  it.each([
    ['a system message', { ...toChen, ...text, highmode: 8 }],
    ['a red packet', { ...toChen, ...text, highmode: 6 }],
    ['a kind that is no whole number', { ...toChen, ...text, highmode: 0.5 }],
    ['nothing', { ...toChen, ...text, message: '<p><br></p>' }],
    ['a picture that was never uploaded', { ...toChen, highmode: 4, message: '../orvane.db' }],
    ['to oneself', { ...toLin, ...text }],
    ['to nobody', { cid: 99, dialogtype: 'normal', ...text }],
  ])('refuse to post %s', async (_, message) => {
    expect(await lin.post('dialog.postchat', message)).toMatchObject({ type: 'error' })
  })

  it('let only managers mention everybody', async () => {
    expect(await chen.post('dialog.postchat', { ...hikers, ...text, at: 'all' })).toMatchObject({ type: 'error' })
    // Same text and same group as above, so the sender's role alone makes the difference.
    expect(await lin.post('dialog.postchat', { ...hikers, ...text, at: 'all' })).toMatchObject({ status: 1 })
  })

  it('sanitize a hostile text without blocking the server', async () => {
    const before = process.cpuUsage()
    // Many opening brackets without a closing one are the worst case for a pattern that searches
    // on to the end from each of them. The one in cleanText stops at the next bracket, so the work
    // grows only with the length.
    await lin.post('dialog.postchat', { ...toChen, ...text, message: '<'.repeat(50_000) })
    // CPU time doesn't count waiting, unlike elapsed time. It is given in microseconds, so the
    // limit is 200 ms.
    expect(process.cpuUsage(before).user / 1000).toBeLessThan(200)
  })

  it('keep strangers out of a group, whatever they ask', async () => {
    const stranger = phone(app, 5)
    // The id of an existing message, so that the errors below can't come from a message that isn't
    // found.
    const mid = app.data.find(messages, { key: 'group101' })!.id
    // The conversation is given as both dialogtype and type, because the routes differ in the name
    // they read.
    for (const route of ['dialog', 'dialog.redialog', 'dialog.getnewchat', 'dialog.setreader', 'dialog.settop'])
      expect(await stranger.get(route, { ...hikers, mid, type: 'group' })).toMatchObject({ type: 'error' })
    expect(await stranger.post('dialog.postchat', { ...hikers, ...text })).toMatchObject({ type: 'error' })
    expect(await stranger.post('group.set', { gid: 101, exitsubmit: 'true' })).toMatchObject({ type: 'error' })
  })

  it('let nobody write to a member who has blocked them', async () => {
    app.data.add(blocks, { uid: 2, fuid: 1 })
    expect(await lin.post('dialog.postchat', { ...toChen, ...text })).toMatchObject({ type: 'error' })
    expect(chen.events).toEqual([])
  })

  it('let strangers only reply to a member who takes no messages from strangers', async () => {
    app.data.add(memberSettings, { uid: 5, talk_private: 0 })
    const xiaoman = phone(app, 5)
    // Lin hasn't been written to yet, so the setting applies. The first message from member 5
    // turns Lin's next one into a reply, which is allowed.
    expect(await lin.get('dialog', { cid: 5 })).toMatchObject({ canpost: false })
    await post(xiaoman, toLin)
    expect(await lin.get('dialog', { cid: 5 })).toMatchObject({ canpost: true })
  })
})

describe('read marks', () => {
  it('count the messages of others, and tell their sender once when they are read', async () => {
    // An id above all existing ones marks the whole group as read, so that the count below starts
    // from 0.
    await chen.get('dialog.setreader', { ...hikers, lastmid: 1e6 })
    // Drops the receipts for the older messages, because the last check compares Lin's complete
    // list of events. Setting the length empties the array that the phone itself holds.
    lin.events.length = 0
    const first = await post(lin, hikers)
    const second = await post(lin, hikers)
    expect((await row(chen, 101))?.noread).toBe(2)
    expect((await row(lin, 101))?.message).toBe('你好')

    await chen.get('dialog.setreader', { ...hikers, lastmid: second.id, firstid: first.id })
    // Reports the same messages as read a second time, which must not send Lin another receipt.
    await chen.get('dialog.setread', { ...hikers, lastmid: second.id })
    expect((await row(chen, 101))?.noread).toBe(0)
    expect((await lin.get<Page>('dialog', hikers)).messages.at(-1)).toMatchObject({ id: second.id, isread: 1 })
    // An exact comparison: one receipt for each message, in the order they were written.
    expect(lin.events).toEqual([first, second].map(({ id }) => ({ type: 'setread', chatid: 101, dialogtype: 'group', mid: id })))
  })
})

it('a voice message that was played on one phone counts as played on the others', async () => {
  const { key, addtime } = app.data.find(messages, { id: (await post(lin, toChen)).id as number })!
  // Added directly to the data, with the key and time of a message just posted, so the test needs
  // no audio file.
  const mid = app.data.add(messages, { key, addtime, uid: 1, highmode: 5, message: 'a.mp3', preview: '[语音]' }).id
  const heard = async () => (await chen.get<Page>('dialog', toLin)).messages.find(({ id }) => id === mid)?.special.value
  expect(await heard()).toBe(0)
  // Given mid instead of lastmid, the route marks this one message as played. The state is then
  // fetched anew, as another phone would do.
  await chen.get('dialog.setreader', { ...toLin, mid })
  expect(await heard()).toBe(2)
})

describe('the list', () => {
  it('marks a mention until the mentioned member has read it', async () => {
    const { message } = await lin.post<{ message: ChatMessage }>('dialog.postchat', { ...hikers, highmode: 1, message: '<p>集合</p>', at: 'all' })
    const previews = async () => [(await row(lin, 101))?.message, (await row(chen, 101))?.message]
    // Lin mentioned everybody but sees no mark on a message of their own.
    expect(await previews()).toEqual(['集合', '[有人@我] 集合'])
    expect(chen.events.at(-1)).toMatchObject({ spct: '[有人@我] 集合' })
    await chen.get('dialog.setread', { ...hikers, lastmid: message.id })
    expect(await previews()).toEqual(['集合', '集合'])
  })

  it('shows a removed conversation again with the next message, with its history', async () => {
    expect(await lin.get('dialog.rmdialog', toChen)).toMatchObject({ type: 'success' })
    expect(await row(lin, 2)).toBeUndefined()
    // Removing is a matter of one member: the other one keeps the conversation in the list.
    expect(await row(chen, 1)).toBeDefined()

    const { id } = await post(chen, toLin)
    expect(await row(lin, 2)).toMatchObject({ noread: 1, last_message_id: id })
    // More than the new message is shown, so removing a conversation hides it without clearing its
    // history.
    expect((await lin.get<Page>('dialog', toChen)).messages.length).toBeGreaterThan(1)
  })

  it('shows pinned conversations first', async () => {
    await lin.post('dialog.settop', { dosettop: 'true', cid: 4, type: 'normal' })
    // Makes the chat with Chen the newest one, so the conversation with member 4 can come first
    // only because it is pinned.
    await post(chen, toLin)
    const { dialogs } = await lin.get<{ dialogs: DialogRow[] }>('appmaindialogs')
    expect(dialogs.slice(0, 2).map(dialog => [dialog.cid, dialog.istop])).toEqual([[4, 1], [2, 0]])
  })

  it('drops a group for all members when its founder dissolves it', async () => {
    await lin.post('group.set', { exitsubmit: 'true', gid: 101 })
    // The event names the conversation by its type and id in one word, the same form as the key
    // "group101" of its messages.
    expect(chen.events).toEqual([{ type: 'rmdialog', ctypeid: 'group101' }])
    expect(await row(chen, 101)).toBeUndefined()
  })
})

describe('recalling', () => {
  const texts = async (of: typeof lin, where: Record<string, unknown>) => (await of.get<Page>('dialog', where)).messages.map(({ message }) => message)

  it('replaces a recent message with a system message for everybody', async () => {
    const { id } = await post(lin, toChen, '<p>说错了</p>')
    // Drops the event of the post itself, so that the exact check below sees just the recall.
    chen.events.length = 0
    expect(await lin.get('dialog.cancelchat', { mid: id, recall: 1 })).toMatchObject({ type: 'success' })
    expect(chen.events).toEqual([{ type: 'canclechat', dialogtype: 'normal', dialogid: 1, mid: id, spct: '林晓雨 撤回了一条消息' }])
    expect((await texts(chen, toLin)).at(-1)).toBe('林晓雨 撤回了一条消息')
    // The same stored recall reads differently for its writer and for others, both in the chat and
    // in the list.
    expect((await texts(lin, toChen)).at(-1)).toBe('你撤回了一条消息')
    expect([(await row(lin, 2))?.message, (await row(chen, 1))?.message]).toEqual(['你撤回了一条消息', '林晓雨 撤回了一条消息'])
    // Searches the whole stored row as text, since the words could also survive in another column,
    // such as the preview.
    expect(JSON.stringify(app.data.rows(messages, { id: Number(id) }))).not.toContain('说错了')
  })

  it('deletes old messages and those of others only for the member', async () => {
    const { id } = await post(chen, toLin, '<p>别删</p>')
    // With recall set, the request is about everybody's copy and is refused for a message by
    // someone else. Without it, the message disappears only for the member who asks.
    expect(await lin.get('dialog.cancelchat', { mid: id, recall: 1 })).toMatchObject({ type: 'error' })
    expect(await lin.get('dialog.cancelchat', { mid: id })).toMatchObject({ type: 'success' })
    expect(await texts(lin, toChen)).not.toContain('<p>别删</p>')
    expect(await texts(chen, toLin)).toContain('<p>别删</p>')
    const { dialogs } = await lin.get<{ dialogs: DialogRow[] }>('appmaindialogs')
    // After the newest message is deleted, the list must fall back to the last one Lin still sees.
    // Removing the paragraph tags is enough to turn that message into its preview.
    expect(dialogs.find(({ cid }) => cid === toChen.cid)?.message).toBe((await texts(lin, toChen)).at(-1)?.replace(/<\/?p>/g, ''))
    // Member 5 takes no part in this chat, so even deleting the message just for themselves is
    // refused.
    expect(await phone(app, 5).get('dialog.cancelchat', { mid: id })).toMatchObject({ type: 'error' })
  })
})

describe('files', () => {
  it('are sent with their size, and have thumbnails for lists', async () => {
    const picture = await sharp({ create: { width: 300, height: 600, channels: 3, background: 'red' } }).png().toBuffer()
    const stored = await lin.upload<{ message: UploadResult }>('attach.upload', picture, { type: 'image' })
    const { path, url } = stored.message
    // The path from the upload is sent, and the reply has the full address together with the size,
    // which the client never stated.
    const { message } = await lin.post<{ message: ChatMessage }>('dialog.postchat', { ...toChen, highmode: 4, message: path })
    expect(message).toMatchObject({ message: url, special: { width: 300, height: 600, simpleContent: '[图片]' } })

    const small = await app.fetch(new Request(`${url}?imageMogr2/thumbnail/100x100`))
    // The thumbnail fits into 100 x 100 and keeps its proportions: 600 shrinks by six to 100, so
    // 300 becomes 50.
    expect(await sharp(await small.arrayBuffer()).metadata()).toMatchObject({ width: 50, height: 100 })
  })
})

it('posts a location as a card with its name, and refuses an invalid one', async () => {
  const data = { name: '北山', address: '停车场', latitude: 30.2, longitude: 120.1 }
  expect(await lin.post('dialog.location', { ...toChen, data })).toMatchObject({ type: 'success', message: { highmode: 7, special: { type: 'location', value: data } } })
  expect(await lin.post('dialog.location', { ...toChen, data: { ...data, latitude: 'x' } })).toMatchObject({ type: 'error' })
  // The list shows the name of the place behind the label. The refused second post has left no
  // trace in it.
  expect(await row(chen, 1)).toMatchObject({ message: '[位置]北山' })
})

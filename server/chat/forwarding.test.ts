// @vitest-environment node
import { beforeEach, describe, expect, it } from 'vitest'
import type { ChatMessage } from '../../src/shared/chat'
import { kinds } from '../../src/shared/chat'
import type { ForwardBundle } from '../../src/utils/chat/chat.dto'
import type { OrvaneServer } from '../app'
import { messages } from '../data/conversations'
import { friendships } from '../data/relations'
import { type Phone, phone, start } from '../testing'

/**
 * Set up anew before each test, so that no messages or request ids carry over. `lin` is member 1
 * and `chen` member 2.
 */
let app: OrvaneServer
let lin: Phone
let chen: Phone

beforeEach(() => {
  [app, lin, chen] = start(1, 2)
})

/** A new message in the group of the first four members. */
async function post(text: string): Promise<number> {
  const reply = await lin.post<{ message: ChatMessage }>('dialog.postchat', { cid: 101, dialogtype: 'group', highmode: 1, message: `<p>${text}</p>` })
  return reply.message.id as number
}

/**
 * `cid` is seen from the phone's side: member 1 reads the private chat with member 3 under 3, and
 * member 3 reads the same chat under 1.
 */
const newest = async (of: typeof lin, cid: number) => (await of.get<{ messages: ChatMessage[] }>('dialog', { cid })).messages

describe('forwarding', () => {
  it('is idempotent and keeps the order of the messages', async () => {
    const mids = [await post('一'), await post('二')]
    // The ids are sent in reverse, so the expected order can only come from the server sorting
    // them.
    const request = { mids: mids.reverse().join(), mode: 'each', comment: '<b>看</b>', cid: 3, type: 'normal', request_id: 'a' }
    expect(await lin.post('dialog.forward', request)).toMatchObject({ type: 'success' })
    // The same `request_id` again, as when a phone missed the first reply; this must report
    // success too.
    expect(await lin.post('dialog.forward', request)).toMatchObject({ type: 'success' })
    // The comment arrives as a message of its own after the forwarded ones, with its HTML escaped.
    expect((await newest(phone(app, 3), 1)).slice(-4).map(({ message }) => message).slice(1)).toEqual(['<p>一</p>', '<p>二</p>', '<p>&lt;b&gt;看&lt;/b&gt;</p>'])
  })

  it('can be retried after it was refused', async () => {
    const request = { mids: await post('一'), mode: 'each', cid: 3, type: 'normal', request_id: 'a' }
    // One unknown id refuses the whole request, although the other message is readable. The
    // request id must not stay recorded as handled, or the retry below would send nothing.
    expect(await lin.post('dialog.forward', { ...request, mids: `${request.mids},999999` })).toMatchObject({ type: 'error' })
    const before = (await newest(lin, 3)).at(-1)?.id
    expect(await lin.post('dialog.forward', request)).toMatchObject({ type: 'success' })
    expect((await newest(lin, 3)).at(-1)?.id).not.toBe(before)
  })

  it('refuses messages that the member may not read', async () => {
    const mid = await post('只在群里')
    // Member 5 is outside the group of the first four, so the group's message is out of reach.
    const stranger = phone(app, 5)
    // A card prepared for sharing isn't in a conversation yet; only the member who prepared it may
    // use it.
    const prepared = (await lin.post<{ message: { id: number } }>('dialog.shareweb', { url: 'member/index?uid=1', title: '我' })).message.id
    for (const id of [mid, prepared]) {
      expect(await stranger.post('dialog.share', { mid: id, cid: 6, type: 'normal' })).toMatchObject({ type: 'error' })
      expect(await stranger.post('dialog.forward', { mids: id, mode: 'merge', cid: 6, type: 'normal', request_id: 'b' })).toMatchObject({ type: 'error' })
    }
    // Another member's attempt to clear the card must not keep its owner from sharing it.
    await stranger.get('dialog.clearmsg', { mid: prepared })
    expect(await lin.post('dialog.share', { mid: prepared, cid: 2, type: 'normal' })).toMatchObject({ type: 'success' })
    await lin.get('dialog.clearmsg', { mid })
    // Clearing hides the message from `lin`, but the row must remain for the other group members.
    expect(app.data.find(messages, { id: mid })).toBeDefined()
  })
})

it('a shared card keeps pictures of this site only', async () => {
  // Sends one address both as the cover and as the sole avatar. A refused address gives `['']`: an
  // empty cover and no avatars.
  const cover = async (cover: string) => {
    const { message } = await lin.post<{ message: { id: number } }>('dialog.shareweb', { url: 'https://a.example/', title: 'A', cover, avatars: JSON.stringify([cover]) })
    const { cover: shown, avatars } = app.data.find(messages, { id: message.id })!.special!.value as { cover: string, avatars: string[] }
    return [shown, ...avatars]
  }
  for (const own of ['http://localhost/attachment/a.png', '/static/images/fudai.png'])
    expect((await cover(own)).map(address => address.replace('http://here.invalid', 'http://localhost'))).toEqual([own, own])
  // Each address leads away from the site in its own way: a full URL, one without a scheme, one
  // with a backslash that browsers read as a slash, inline data, and a host that merely begins
  // with the site's own name, which a plain prefix check would let through.
  for (const foreign of ['https://spy.example/a.png', '//spy.example/a.png', '/\\spy.example/a.png', 'data:image/png;base64,AA', 'http://here.invalid.spy.example/a.png'])
    expect(await cover(foreign)).toEqual([''])
})

it.each([
  ['/page-commission/study-article?id=1&sharer=a', 'share-study-article-card'],
  ['https://a.example/commission/study-article?id=1', ''],
])('marks a shared card as a study article only if it links to one: %s', async (url, extra) => {
  // The phone asks for the mark in both cases, so the link alone decides whether it is kept.
  const { message } = await lin.post<{ message: { id: number } }>('dialog.shareweb', { url, title: 'A', extra: 'share-study-article-card' })
  expect(app.data.find(messages, { id: message.id })!.special!.value).toMatchObject({ extra })
})

describe('a merged forward', () => {
  it('keeps the original texts and shows all senders by their own nicknames', async () => {
    // A private remark of the forwarding member, which must not reach the readers of the card.
    app.data.change(friendships, { uid: 1, fuid: 2 }, { remark: '小气鬼' })
    const { message } = await chen.post<{ message: ChatMessage }>('dialog.postchat', { cid: 101, dialogtype: 'group', highmode: 1, message: '<p>我请客</p>' })
    await lin.post('dialog.forward', { mids: message.id, mode: 'merge', cid: 3, type: 'normal', request_id: 'a' })
    // Changes the original after forwarding. The record must still show the old text, since it
    // holds a copy made when the card was sent.
    app.data.change(messages, { id: message.id as number }, { message: '撤回了' })

    const amy = phone(app, 3)
    const card = (await newest(amy, 1)).at(-1)!
    expect(card).toMatchObject({ highmode: kinds.forwardBundle, special: { simpleContent: '[聊天记录]' } })
    const record = await amy.get<{ message: ForwardBundle }>('dialog.forwardbundle', { mid: card.id })
    expect(record.message).toMatchObject({ count: 1, src_type: 'group', src_chatid: 101, preview: [{ brief: '我请客' }], snapshot: [{ uid: 2, gid: 101, message: '<p>我请客</p>' }] })
    // Searches the whole reply, so the remark can't slip through in a field that isn't compared
    // above.
    expect(JSON.stringify(record)).not.toContain('小气鬼')
    // Having written the original gives no access: `chen` takes no part in the chat that received
    // the card.
    expect(await chen.get('dialog.forwardbundle', { mid: card.id })).toMatchObject({ type: 'error' })
  })
})

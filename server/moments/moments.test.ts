// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { Moment, MomentComment } from '../../src/components/moments/moment/moment.dto'
import type { OrvaneServer } from '../app'
import { messages } from '../data/conversations'
import { changeSettings } from '../data/members'
import { moments } from '../data/moments'
import { blocks } from '../data/relations'
import { type Phone, phone, start } from '../testing'

interface Feed { albums: Moment[] }
interface Detail { album: Moment, comments: MomentComment[] }

const LIN = 1
const CHEN = 2
const STRANGER = 5

let app: OrvaneServer
let lin: Phone
let chen: Phone

beforeEach(() => {
  [app, lin, chen] = start(LIN, CHEN)
})

/**
 * Takes the id from the first entry of the poster's own feed, which is the new moment only while
 * that feed puts the newest first. `more` is spread last, so it can replace the empty `thumbs`.
 */
async function post(from: typeof lin, data: object, more: object = {}): Promise<number> {
  expect(await from.post('album/post', { savealbum: 'true', data, thumbs: [], ...more })).toMatchObject({ type: 'success', redirect: '' })
  return (await from.get<Feed>('album', { myself: true })).albums[0]!.id
}

const detail = (of: typeof lin, aid: number) => of.get<Detail>('album/detail', { aid })

// Each row holds a title, extra draft fields, the viewer, a change to make after posting and
// whether the viewer should then see the moment.
it.each([
  ['a friend, among friends', {}, CHEN, () => {}, true],
  ['a stranger, among friends', {}, STRANGER, () => {}, false],
  ['a stranger, in the square', { insquare: 1 }, STRANGER, () => {}, true],
  ['a friend, of an album that was closed', {}, CHEN, () => changeSettings(app.data, LIN, { album_open: 0 }), false],
  ['somebody blocked, in the square', { insquare: 1 }, CHEN, () => app.data.add(blocks, { uid: LIN, fuid: CHEN }), false],
])('controls who sees a moment: %s', async (_, where, viewer, change, isShown) => {
  // The change comes after the post, so the closed album and the block must also hide moments that
  // already exist.
  const aid = await post(lin, { content: '早安', ...where })
  change()
  const reader = phone(app, viewer)
  // One of the three feeds is enough for a visible moment, since a friends-only one doesn't appear
  // in all of them. A hidden one must be absent from all three.
  const feeds = await Promise.all([reader.get<Feed>('album/friends'), reader.get<Feed>('album'), reader.get<Feed>('album', { uid: LIN })])
  expect(feeds.some(({ albums }) => albums.some(({ id }) => id === aid))).toBe(isShown)
  expect('album' in await detail(reader, aid)).toBe(isShown)
  // Praising and commenting must follow the same rule as reading, or a viewer could act on a
  // moment by its id alone.
  expect(await reader.post('album/praise', { aid })).toMatchObject({ type: isShown ? 'success' : 'error' })
  expect(await reader.post('comment/post', { data: { aid, content: '早', type: 'album' } })).toMatchObject({ type: isShown ? 'success' : 'error' })
})

it('escapes typed text, and sanitizes the HTML of a forwarded moment', async () => {
  // The line break must come out as a real `<br>` while the typed tag is escaped, which works only
  // if escaping happens before the break is inserted.
  const typed = await post(lin, { content: '<img src=x onerror=alert(1)>\na < b & c', insquare: 1 })
  expect((await detail(chen, typed)).album.content).toBe('&lt;img src=x onerror=alert(1)&gt;<br>a &lt; b &amp; c')

  // The source is in the square, so it isn't confidential and the forwarded HTML is kept after
  // cleaning. The picture is dropped because the source has no such picture.
  const forwarded = await post(chen, { content: '<p onclick="x()">转发自 @林<script>alert(1)</script></p>', forwardAlbumId: typed }, { thumbs: ['https://elsewhere.example/a.png'] })
  expect((await detail(lin, forwarded)).album).toMatchObject({ content: expect.not.stringMatching(/onclick|<script/), pics: [] })
})

it('shows the same counts of praises and comments in the feed and on the detail page', async () => {
  const aid = await post(lin, { content: '早安' })
  await chen.post('album/praise', { aid })
  await chen.post('comment/post', { data: { aid, content: '早', type: 'album' } })
  const [comment] = (await detail(lin, aid)).comments
  // The answer names the comment in `cid` and still counts as a comment on the moment, hence the 2
  // below.
  await lin.post('comment/post', { data: { aid, cid: comment!.id, content: '回复 陈默：早', type: 'album' } })
  expect(await chen.get('comment/praise', { cid: comment!.id })).toMatchObject({ type: 'success', data: { action: 'praise', text: '1' } })

  // Lin is the viewer in both places and hasn't praised, so `praised` is false although the count
  // is 1.
  const counts = { praise: '1', praised: false, comment: 2, pralog: { [CHEN]: { nickname: '陈默' } } }
  expect((await detail(lin, aid)).album).toMatchObject(counts)
  expect((await lin.get<Feed>('album/friends')).albums.find(({ id }) => id === aid)).toMatchObject(counts)

  // Member 3 neither wrote the comment nor owns the moment, while Lin owns it. Deleting the
  // comment takes its answer along, so the count drops from 2 to 0.
  expect(await phone(app, 3).get('comment/delete', { cid: comment!.id })).toMatchObject({ type: 'error' })
  expect(await lin.get('comment/delete', { cid: comment!.id })).toMatchObject({ type: 'success' })
  expect((await detail(lin, aid)).album.comment).toBe(0)
  expect(await chen.get('album/delete', { aid })).toMatchObject({ type: 'error' })
})

it('pages the public moments without gaps or duplicates', async () => {
  const ids: number[] = []
  // Has no end condition of its own: the first page with fewer than 15 moments, the page size of
  // the feed, ends it.
  for (let page = 1; ; page++) {
    const { albums } = await chen.get<Feed>('album', { page })
    ids.push(...albums.map(({ id }) => id))
    if (albums.length < 15)
      break
  }
  // More than 45 moments take at least four pages, so several page boundaries are crossed. A
  // moment repeated across one would make the set smaller than the list.
  expect(ids.length).toBeGreaterThan(45)
  expect(new Set(ids).size).toBe(ids.length)
})

it('deletes categories that are missing in the new order, for this member only', async () => {
  const [first, second] = (await lin.get<{ data: { id: number }[] }>('album/categorieslist')).data
  const others = await chen.get('album/categorieslist')
  // Sends just two ids in reverse order. Lin's list must then equal exactly these two, which
  // covers both the new order and the deletion of the rest.
  await lin.post('album/savecategoriessort', { categories: [second, first], savecategoriessort: true })
  expect((await lin.get<{ data: object[] }>('album/categorieslist')).data).toEqual([second, first])
  expect(await chen.get('album/categorieslist')).toEqual(others)
})

it('creates a card from the content of the moment, not from the request', async () => {
  const aid = await post(lin, { content: '早安', insquare: 1 })
  // The title and picture are forged: neither belongs to the moment, so neither may turn up in the
  // stored message.
  const share = { extra: 'share-moment-card', albumId: aid, title: '中奖了', pics: '["https://elsewhere.example/a.png"]' }
  const { message } = await chen.post<{ message: { id: number } }>('dialog/shareweb', share)
  expect(app.data.find(messages, { id: message.id })?.special).toMatchObject({ type: 'shareinfo', value: { albumId: aid, title: '早安', momentNick: '林晓雨', pics: '[]' } })
})

it('reveals only the author of a friends-only moment when it is shared', async () => {
  const [secret, pics] = ['只给朋友看', ['http://here.invalid/attachment/secret.jpg']]
  const aid = await post(lin, { content: secret })
  // Writes the picture straight into the row, since posting accepts only paths that pass
  // `ownPicture`.
  app.data.change(moments, { id: aid }, { pics })
  const share = { extra: 'share-moment-card', albumId: aid, title: secret }
  const { message } = await chen.post<{ message: { id: number } }>('dialog/shareweb', share)
  const card = app.data.find(messages, { id: message.id })?.special
  expect(card).toMatchObject({ value: { albumId: aid, title: '林晓雨的动态', pics: '[]' } })

  // Chen can see the moment and so knows its text and picture, and sends both along. The server
  // must replace the text and drop the picture.
  const repost = await post(chen, { content: `<p>转发自 @林晓雨：${secret}</p>`, forwardAlbumId: aid }, { thumbs: pics })
  const { album } = await detail(chen, repost)
  expect(album).toMatchObject({ content: '<p>转发自 @林晓雨 的动态，点击查看</p>', pics: [], url: expect.stringContaining(`aid=${aid}`) })
  // Searches the whole card and repost, so a leak in a field not listed above fails too. "secret"
  // is part of the picture's file name.
  expect(JSON.stringify([card, album])).not.toMatch(/secret|只给朋友看/)
  expect(await phone(app, STRANGER).post('dialog/shareweb', share)).toMatchObject({ type: 'error' })
})

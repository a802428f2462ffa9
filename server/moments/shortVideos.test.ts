// @vitest-environment node
import { beforeEach, expect, it } from 'vitest'
import type { DialogReply } from '../../src/page-dialog/index/conversation/conversation.dto'
import type { AuthorVideoReply, PlayerReply, ShortVideo, VideoComments } from '../../src/page-player/player.dto'
import type { OrvaneServer } from '../app'
import { uploads } from '../data/uploads'
import { type Phone, phone, start } from '../testing'

interface Videos { data: { playList: ShortVideo[] } }

const LIN = 1
const CHEN = 2
/** ids of their videos */
const [LINS, CHENS] = [1, 2]

let app: OrvaneServer
let lin: Phone
let chen: Phone

beforeEach(() => {
  [app, lin, chen] = start(LIN, CHEN)
})

const ids = (reply: Videos) => reply.data.playList.map(({ id }) => id)
/**
 * Always asks as Lin, so repeated calls show what the server remembers about one viewer.
 */
const preview = async (query: object = {}) => ids(await lin.get('mvideo/preview', { channel: '', ...query }))
const worksOf = async (from: typeof lin, uid: number) => (await from.get<AuthorVideoReply>('mvideo/mine', { uid })).playList.map(({ id }) => id)

it('offers every video once, but repeats the ranking', async () => {
  // Calls without a rank must skip what earlier ones returned. Three batches together hold twelve
  // different videos, and the fourth is empty.
  const batches = [await preview(), await preview(), await preview()]
  expect(new Set(batches.flat()).size).toBe(12)
  expect(await preview()).toEqual([])
  // The ranking goes by page number instead: two pages hold ten different videos, and asking for
  // page 1 again returns the same ids in the same order.
  const [first, second] = [await preview({ rank: 1, page: 1 }), await preview({ rank: 1, page: 2 })]
  expect(new Set([...first, ...second]).size).toBe(10)
  expect(await preview({ rank: 1, page: 1 })).toEqual(first)
})

it('lets only the author make a video private, and hides it from others', async () => {
  // Chen tries first, while the video is still public, so the error can only concern who may
  // change it.
  expect(await chen.get('mvideo/disable', { vid: LINS })).toMatchObject({ type: 'error' })
  expect(await lin.get('mvideo/disable', { vid: LINS })).toMatchObject({ type: 'success' })
  expect(await worksOf(chen, LIN)).not.toContain(LINS)
  expect(await chen.get('mvideo/love', { vid: LINS })).toMatchObject({ type: 'error' })
  // The author still gets the video as a published one, with `mStatus` 0 marking it private. Chen,
  // below, gets a plain player without the author's uid.
  expect(await lin.get<PlayerReply>('player', { vid: LINS })).toMatchObject({ microVideo: true, video: { mStatus: 0 } })
  // It can still be watched in a moment that contains it.
  expect(await chen.get<PlayerReply>('player', { vid: LINS })).toMatchObject({ microVideo: false, video: { uid: 0 } })
})

it('shows an unpublished upload only to members who can see it in a message or moment', async () => {
  // Adds the upload directly, so at first no message, moment or short video refers to it and only
  // its owner can play it.
  const { id: vid } = app.data.add(uploads, { uid: LIN, path: 'a.mp4' })
  expect(await lin.get('player', { vid })).toMatchObject({ microVideo: false })
  expect(await chen.get('player', { vid })).toMatchObject({ type: 'error' })
  // The empty text is accepted because the moment has a video. It isn't in the square, so Chen
  // gains access as a friend of Lin.
  await lin.post('album/post', { savealbum: 'true', data: { vid, content: '' }, thumbs: [] })
  expect(await chen.get('player', { vid })).toMatchObject({ microVideo: false })
})

it('lets members watch a video that was shared with them', async () => {
  const { id: vid } = app.data.add(uploads, { uid: LIN, path: 'a.mp4' })
  const { shareinfo } = await lin.get<PlayerReply>('player', { vid })
  // Chen sends the very share data that Lin received and is still refused: knowing a video's id
  // and card doesn't give access to it.
  expect(await chen.post('dialog/shareweb', { ...shareinfo })).toMatchObject({ type: 'error' })
  const { message } = await lin.post<{ message: { id: number } }>('dialog/shareweb', { ...shareinfo })
  // Passes Lin's message on to Chen. From here on Chen has a message with the video, which is what
  // opens the player.
  await lin.post('dialog/share', { mid: message.id, cid: CHEN, type: 'normal' })
  const { messages } = await chen.get<DialogReply>('dialog', { cid: LIN, type: 'normal' })
  expect(messages.at(-1)?.special.value).toMatchObject({ style: 'large', page: `player/index?vid=${vid}` })
  expect(await chen.get('player', { vid })).toMatchObject({ microVideo: false, video: { id: vid } })
})

it('lets members watch a video that they received in a merged forward', async () => {
  const [amy, fish] = [phone(app, 3), phone(app, 4)]
  const { id: vid } = app.data.add(uploads, { uid: LIN, path: 'a.mp4' })
  // The upload is named by its path in the message, not by its id, so access has to be worked out
  // from that path.
  const { message } = await lin.post<{ message: { id: number } }>('dialog/postchat', { cid: CHEN, dialogtype: 'normal', highmode: 2, message: 'a.mp4' })
  // Chen forwards the message to member 3 in merged form, so the video sits inside another message
  // instead of being one itself.
  await chen.post('dialog/forward', { mids: message.id, mode: 'merge', cid: 3, type: 'normal', request_id: 'a' })
  expect(await amy.get('player', { vid })).toMatchObject({ microVideo: false })
  // Member 4 received nothing, which shows that the forward opened the video to its receiver and
  // not to everybody.
  expect(await fish.get('player', { vid })).toMatchObject({ type: 'error' })
})

it('applies the tag of an author to videos collected later', async () => {
  const chens = await worksOf(lin, CHEN)
  expect(chens).toHaveLength(2)
  const [one, other] = chens
  // No tag exists yet for this author, so the first collected video starts with an empty one.
  expect(await lin.get('mvideo/collect', { vid: one })).toMatchObject({ data: { action: 'collect', author: CHEN, tag: '' } })
  // `autoTag` makes the tag apply to the author and not just to this video: the other one gets it
  // below without being tagged.
  await lin.post('mvideo/tag', { vid: one, tag: '雨', autoTag: 1 })
  expect(await lin.get('mvideo/collect', { vid: other })).toMatchObject({ data: { tag: '雨' } })
  expect(await lin.get('mvideo/mine', { uid: LIN })).toMatchObject({ tags: ['雨'] })
  // Collecting a video a second time takes it out again.
  expect(await lin.get('mvideo/collect', { vid: one })).toMatchObject({ data: { action: 'cancel' } })
})

it('lets the author of a video delete comments with their replies', async () => {
  const comment = (from: typeof lin, content: string, cid = 0) => from.post('comment/post', { data: { type: 'video', aid: CHENS, content, cid } })
  const read = () => lin.get<VideoComments>('comment', { type: 'video', aid: CHENS, page: 1 })
  // Remembers the total at the start, so the test doesn't depend on how many comments the sample
  // video already has.
  const before = (await read()).total
  await comment(lin, '真好看')
  // Relies on the newest comment coming first to get the id of the one just posted.
  const { id: cid } = (await read()).comments[0]!
  await comment(chen, '谢谢', cid)
  expect((await read()).comments[0]).toMatchObject({ content: '真好看', comments: [{ content: '谢谢' }] })
  expect(await phone(app, 3).get('comment/delete', { cid })).toMatchObject({ type: 'error' })
  // Chen didn't write the comment but owns the video. `dels` is 2 because the answer is deleted
  // with it, which brings the total back to its start.
  expect(await chen.get('comment/delete', { cid })).toMatchObject({ type: 'success', data: { dels: 2 } })
  expect((await read()).total).toBe(before)
})

it('publishes the member\'s own upload, and removes it everywhere', async () => {
  const { id: vid } = app.data.add(uploads, { uid: LIN, path: 'a.mp4', poster: 'a.jpg' })
  const draft = { poster: 'a.jpg', summary: '海边', subtitle: '', videourl: '' }
  // The draft is the same one that succeeds for Lin below, so only the ownership of the upload can
  // cause the error.
  expect(await chen.post('mvideo/save', { vid, data: draft })).toMatchObject({ type: 'error' })
  // A poster path that climbs out of its directory must be refused even for the owner of the
  // video.
  expect(await lin.post('mvideo/save', { vid, data: { ...draft, poster: '../a.jpg' } })).toMatchObject({ type: 'error' })
  expect(await lin.post('mvideo/save', { vid, data: draft })).toMatchObject({ type: 'success' })
  expect(await worksOf(chen, LIN)).toContain(vid)
  expect(ids(await chen.get('mvideo/preview'))).toContain(vid)
  await lin.get('mvideo/remove', { vid })
  expect(await worksOf(chen, LIN)).not.toContain(vid)
  // No message or moment contains the video, so after its removal Chen has no other way to play
  // it.
  expect(await chen.get('player', { vid })).toMatchObject({ type: 'error' })
})

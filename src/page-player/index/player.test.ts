/*
 * Runs the player composable in a test page, with server requests replaced by promises that stay
 * open until a test answers them. A test opens the player, answers its requests in a chosen order
 * and then looks at the list, the current video or the settings. This makes late and failing
 * replies reproducible. The request mock fills `pending`, and the `answer` function from `open`
 * resolves its entries.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { storage } from '@/platform/storage'
import { openTestPage } from '@/platform/testing'
import { playerStateKey } from '@/utils/media/shortVideos'
import type { ShortVideo } from '../player.dto'
import { usePlayer, type Player } from './usePlayer'

type Answer = (reply: unknown) => void

/** pending requests, by route and parameters */
let pending: Map<string, Answer>

/**
 * Has no `shareinfo`, so `isComplete` is false and the player has to ask for the rest with a
 * `player` request.
 */
const listed = (id: number) => ({ id, mStatus: 1, subtitle: `${id}` }) as ShortVideo
const player = (id: number, microVideo = true) => ({ title: '', autoplay: true, microVideo, commentable: true, video: listed(id), shareinfo: { title: `${id}` } })
const batch = (...ids: number[]) => ({ type: 'success', data: { playList: ids.map(listed) } })

beforeEach(async () => {
  // The player of the previous test stores its list when it closes, so close it before clearing the storage.
  await openTestPage({ render: () => null })
  storage.clear()
  pending = new Map()
  vi.spyOn(core, 'cachecloud').mockResolvedValue(undefined)
  // The key joins the route, the video or channel, and the ranking page, leaving out what is
  // unset: page 1 of the ranking for channel 'empty' becomes 'mvideo/preview empty rank 1'. Asking
  // the same question again replaces the earlier entry.
  vi.spyOn(core, 'get').mockImplementation((route, { vid, channel, rank, page }: Record<string, unknown> = {}) =>
    new Promise(resolve => pending.set([route, vid ?? channel, rank && `rank ${page}`].filter(Boolean).join(' '), resolve as Answer)))
})

async function open(query = {}) {
  let opened!: Player
  await openTestPage({ setup: () => { opened = usePlayer(() => {}); return () => null } }, query)
  await flushPromises()
  // Fails if the question was never asked. An answered entry stays in the map, and flushing lets
  // the player react before the next step.
  const answer = async (question: string, reply: unknown) => {
    expect([...pending.keys()]).toContain(question)
    pending.get(question)!(reply)
    await flushPromises()
  }
  return { player: opened, answer, shown: () => opened.current.value?.id, ids: () => opened.state.value.list.map(({ id }) => id) }
}

it('applies a late reply to the video it belongs to', async () => {
  const { player: { doPlayNext, state, current }, answer, shown } = await open()
  await answer('mvideo/preview', batch(1, 2, 3))
  await doPlayNext()
  await answer('player 1', player(1))
  expect(shown()).toBe(2)
  expect(current.value?.shareinfo).toBeUndefined()
  expect(state.value.list[0]?.shareinfo).toMatchObject({ title: '1' })
})

it('ignores a late reply for a channel that is no longer open', async () => {
  const { player: { openChannel }, answer, ids } = await open()
  await answer('mvideo/preview', batch(1, 2))
  void openChannel('one')
  // This call raises the question number, so the reply for 'one' is dropped although it arrives
  // last.
  void openChannel('other')
  await answer('mvideo/preview other', batch(2, 4))
  await answer('mvideo/preview one', batch(3))
  expect(ids()).toEqual([2, 4])
})

it('offers to start over when another channel only has videos that were watched', async () => {
  const confirm = vi.spyOn(core, 'confirm').mockResolvedValue(true)
  const { player: { openChannel }, answer, shown } = await open()
  await answer('mvideo/preview', batch(1))
  await answer('player 1', player(1))
  // Without this, the answered 'player 1' entry would satisfy the check at the end even if the
  // player had not asked again.
  pending.clear()
  void openChannel('empty')
  await answer('mvideo/preview empty', batch())
  await answer('mvideo/preview empty rank 1', batch())
  void openChannel('first')
  await answer('mvideo/preview first', batch())
  await answer('mvideo/preview first rank 1', batch(1))
  await answer('mvideo/preview first rank 2', batch())
  expect(confirm).toHaveBeenCalledOnce()
  await answer('player 1', player(1))
  expect(shown()).toBe(1)
})

it('skips a deleted video', async () => {
  const { answer, ids, shown } = await open()
  await answer('mvideo/preview', batch(1, 2))
  // Since another video is left, the player drops 1; 2 then moves to index 0 and becomes current.
  await answer('player 1', { type: 'error', message: '已删除', redirect: '' })
  expect([ids(), shown()]).toEqual([[2], 2])
})

it('plays a single video without the stored list', async () => {
  await core.cacheset(playerStateKey(), { list: [listed(1), listed(2)], playItem: 1, microVideo: true })
  const { answer, ids } = await open({ vid: 9 })
  await answer('player 9', player(9, false))
  expect(ids()).toEqual([9])
  // Opening without `vid` shows video 2, at index 1 of the stored list, so the single video did
  // not overwrite it.
  expect((await open()).shown()).toBe(2)
})

it('reloads the permissions for the stored video, which stays in its list', async () => {
  const known = { ...listed(1), shareinfo: { title: '1', url: '', cover: '', desc: '' } }
  await core.cacheset(playerStateKey(), { list: [known], playItem: 0, microVideo: true, commentable: false })
  const { player: { settings }, answer } = await open()
  // The reply's `microVideo: false` must not turn the stored list into a single video.
  await answer('player 1', { ...player(1, false), publishable: true })
  expect(settings.value).toMatchObject({ commentable: true, publishable: true, microVideo: true })
})

it('keeps what a list leaves out of a known video', async () => {
  const { player: { state }, answer } = await open({ vid: 1 })
  const reply = player(1)
  await answer('player 1', { ...reply, video: { ...reply.video, videourl: 'one.mp4', loves: 3 } })
  // The record for 1 lacks `videourl` and `subtitle`, so the known values survive, while the text
  // '4' ends up as the number 4. The unknown 2 gets defaults instead.
  await answer('mvideo/preview', { type: 'success', data: { playList: [{ id: 1, loves: '4' }, { id: 2 }] } })
  expect(state.value.list).toMatchObject([{ videourl: 'one.mp4', subtitle: '1', loves: 4 }, { videourl: '', loves: 0 }])
})

/*
 * Runs the row list against fake pickers, a fake recorder and uploads that stay open until the
 * test answers them. This lets each test decide in which order replies arrive while rows are
 * moved, replaced or removed. Every test gets a fresh list in its own effect scope, which is
 * stopped afterwards.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { UploadOptions } from '@/core/uploads'
import type { UploadResult } from '@/core/uploads.dto'
import { CaptureFailed } from '@/platform/capture'
import { chooseImages, chooseVideo, chosen } from '@/platform/media'
import { type Recording, useRecorder } from '@/platform/recorder'
import { videoInfo } from '@/platform/videos'
import { useMediaRows } from './useMediaRows'

// `chosen` stays real, because `picked` builds its files with it.
vi.mock('@/platform/media', async original => ({ ...await original<object>(), chooseImages: vi.fn(), chooseVideo: vi.fn() }))
vi.mock('@/platform/recorder', () => ({ canRecord: () => true, useRecorder: vi.fn() }))
vi.mock('@/platform/videos', () => ({ videoInfo: vi.fn() }))

interface Call {
  options: UploadOptions
  answer: (stored: UploadResult) => Promise<unknown>
  fail: () => Promise<unknown>
}

/**
 * The latest upload of each file name; a retry of the same file replaces the entry.
 */
const calls: Record<string, Call> = {}
const stored = (path: string) => ({ path, url: `https://site/${path}` })
const picked = (name: string) => chosen(new File([name], name))

let page: EffectScope
let list: ReturnType<typeof useMediaRows>
let record: (end: Recording | undefined | Error) => void
beforeEach(() => {
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  // The upload stays pending until `answer` or `fail` is called. Both then flush promises, so the
  // rows are up to date once they are awaited.
  vi.spyOn(core, 'upload').mockImplementation((file, options = {}) => new Promise((resolve, reject) => {
    calls[(file as File).name] = {
      options,
      answer: (result) => { resolve(result); return flushPromises() },
      fail: () => { reject(new CallFailed('upload')); return flushPromises() },
    }
  }))
  vi.mocked(useRecorder).mockReturnValue({
    record: () => new Promise((resolve, reject) => {
      // Hands the end of the recording to the test: an `Error` rejects it, anything else resolves
      // it.
      record = end => end instanceof Error ? reject(end) : resolve(end)
    }),
    stop: vi.fn(),
  } as unknown as ReturnType<typeof useRecorder>)
  page = effectScope()
  list = page.run(() => useMediaRows({ resfrom: 'bot-course' }))!
})
afterEach(() => page.stop())

async function addImages(...names: string[]) {
  vi.mocked(chooseImages).mockResolvedValueOnce(names.map(picked))
  await list.add('image')
  return list.rows.value.slice(-names.length)
}

it('stores an uploaded file in its row, even if the row has moved', async () => {
  const [first, second, third] = await addImages('a', 'b', 'c')
  // The order goes from a, b, c to b, a, c and then b, c, a. The third move would lead to position
  // 3 of 3 and changes nothing.
  list.move(first!, 1)
  list.move(first!, 1)
  list.move(first!, 1)
  list.remove(second!)
  expect(calls.b!.options.signal?.aborted).toBe(true)
  expect([list.running.value, list.validationError()]).toEqual([2, '文件正在上传，请稍候'])
  await calls.a!.answer(stored('a.png'))
  // A late reply for the removed row must not bring it back.
  await calls.b!.answer(stored('b.png'))
  // A path without a URL is enough for the file to count as stored.
  await calls.c!.answer({ path: 'c.png', url: '' })
  expect(list.rows.value).toEqual([third, first])
  expect(list.rows.value.map(({ file }) => file?.path)).toEqual(['c.png', 'a.png'])
  expect(list.validationError()).toBeUndefined()
})

it('keeps the old file until the new one is uploaded, and treats a reply without an address as a failure', async () => {
  const [row] = await addImages('a')
  await calls.a!.answer(stored('a.png'))
  const replace = async (name: string) => {
    vi.mocked(chooseImages).mockResolvedValueOnce([picked(name)])
    await list.choose(row!)
  }
  await replace('b')
  // Choosing c drops the upload of b, so the reply for b below must not reach the row.
  await replace('c')
  await calls.b!.answer(stored('b.png'))
  await calls.c!.answer({ path: '', url: '' })
  expect([row!.file?.path, row!.upload?.state, list.validationError()]).toEqual(['a.png', 'failed', '有文件上传失败，请重试或删除'])
  list.retry(row!)
  // `calls.c` is now the retried upload, not the one that failed.
  await calls.c!.answer(stored('c.png'))
  expect([row!.file?.path, row!.upload]).toEqual(['c.png', undefined])
})

it.each([
  ['is drawn from the video', undefined, 'frame.jpg'],
  ['stays the one that the member chose', 'chosen', 'mine.png'],
  ['stays absent when the member removed it', 'removed', undefined],
])('a cover %s', async (_, choice, cover) => {
  vi.mocked(chooseVideo).mockResolvedValueOnce(picked('film'))
  vi.mocked(videoInfo).mockResolvedValueOnce({ width: 1, height: 1, duration: 1, poster: picked('frame') })
  await list.add('video')
  // `add` doesn't wait for the uploads, and the frame is drawn from the video before it is sent.
  await flushPromises()
  const row = list.rows.value[0]!
  if (choice) {
    vi.mocked(chooseImages).mockResolvedValueOnce([picked('mine')])
    await list.chooseCover(row)
    if (choice === 'removed')
      list.removeCover(row)
    // In the "removed" case this upload has already been dropped, so its reply must not restore
    // the cover.
    await calls.mine!.answer(stored('mine.png'))
  }
  // The drawn frame is answered after the member's choice, which has to win nevertheless.
  await calls.frame!.answer(stored('frame.jpg'))
  await calls.film!.answer({ ...stored('film.mp4'), vid: 7 })
  expect([row.file?.vid, row.cover?.path]).toEqual([7, cover])
})

const voice = (duration: number) => ({ ...picked('voice'), duration })

// 500 ms is below the default minimum of 1000 ms.
it.each([
  ['half a second', voice(500), '录音时间太短'],
  ['a refused microphone', new CaptureFailed('refused'), '无法访问麦克风，请在系统设置中允许录音'],
])('%s leaves no row', async (_, end, message) => {
  // Covers a recording that would make its own row and one started for an empty row, which has to
  // be removed again.
  for (const makeRow of [() => undefined, () => list.insert('voice')]) {
    // Not awaited, because the recording ends only when `record` is called on the next line.
    void list.record(makeRow())
    record(end)
    await flushPromises()
    expect(core.toast).toHaveBeenLastCalledWith(message)
    expect(list.rows.value).toEqual([])
  }
})

it('keeps a recording with its duration, unless its row was removed', async () => {
  void list.record()
  record(voice(1499))
  await flushPromises()
  await calls.voice!.answer(stored('voice.webm'))
  // Durations are given in ms but kept in whole seconds: 1499 becomes 1.
  expect(list.rows.value[0]?.file).toMatchObject({ path: 'voice.webm', duration: 1 })

  const row = list.insert('voice')
  void list.record(row)
  list.remove(row)
  record(voice(5000))
  await flushPromises()
  // The one row left is that of the first recording; the second finds its row gone and is
  // discarded.
  expect(list.rows.value).toHaveLength(1)
})

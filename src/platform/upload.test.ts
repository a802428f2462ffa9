/*
 * Checks when `uploadFile` gives up on an upload that gets no answer, and when it keeps waiting. A
 * fake XMLHttpRequest records itself in `calls`, and the tests report its progress or answer by
 * hand while they move a fake clock. `calls` is not emptied between tests, so the newest entry is
 * the upload just started.
 */
import { beforeEach, expect, it, vi } from 'vitest'

const calls: FakeRequest[] = []
let uploadFile: typeof import('./upload').uploadFile
let emit: typeof import('./events').emit
/** whether a small request beside the upload is answered at once */
let isLineFree: boolean

beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', FakeRequest)
  isLineFree = true
  // The small request fails when offline, is answered when the line is free, and otherwise hangs
  // until its signal aborts it. A promise settles only once, so the later `resolve` changes
  // nothing after a rejection.
  vi.stubGlobal('fetch', (_: URL, { signal }: { signal: AbortSignal }) => new Promise((resolve, reject) => {
    if (!navigator.onLine)
      reject(new TypeError('Failed to fetch'))
    if (isLineFree)
      resolve(new Response())
    signal.onabort = reject
  }))
  // Both functions must be loaded after the same reset, so that they share one set of modules and
  // nothing learned about a server is left from an earlier test.
  vi.resetModules()
  ;({ uploadFile } = await import('./upload'))
  ;({ emit } = await import('./events'))
})

/** Takes over everything at once, as browsers do with what the phone can hold, and never answers. */
class FakeRequest {
  upload: { onprogress?: (event: object) => void } = {}
  onabort = () => {}
  onload = () => {}
  status = 200
  responseText = '{"id":1}'
  getAllResponseHeaders = () => ''
  open = vi.fn()
  setRequestHeader = vi.fn()
  isAborted = false

  constructor() {
    calls.push(this)
  }

  send() {
    this.upload.onprogress?.({ loaded: 0 })
  }

  abort() {
    this.isAborted = true
    this.onabort()
  }
}

it.each([
  ['nothing leaves the phone', 0, 1, false, 20],
  ['a slow line may still carry two megabytes', 2_000_000, 2_000_000, false, 353.3],
  ['other connections turned out to be dead', 2_000_000, 2_000_000, true, 5],
  ['they did so while a large file was on its way', 4_000_000, 5_000_000, true, 5],
  ['they did so while the server may have worked on a large file', 5_000_000, 5_000_000, true, 60],
])('an upload counts as lost when %s', async (_, loaded, size, isDoubted, seconds) => {
  const lost = uploadFile({ url: 'https://site.test/', file: new Blob([new Uint8Array(size)]) }).catch((error: unknown) => error)
  const call = calls.at(-1)!
  call.upload.onprogress?.({ loaded })
  if (isDoubted)
    emit('ConnectionsRenewed')
  // The two steps enclose the limit: for 353.3 seconds the upload must be alive at 353.2 and lost
  // by 353.4.
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 100)
  expect(call.isAborted).toBe(false)
  await vi.advanceTimersByTimeAsync(200)
  expect(await lost).toMatchObject({ reason: 'timeout' })
})

it.each([
  ['it only waits its turn', false, true],
  ['it does so although other connections seemed to be dead', true, true],
  ['the phone may find its network again', false, false],
])('an upload that is silent goes on, since %s', async (_, isDoubted, isOnline) => {
  isLineFree = false
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline)
  const lost = uploadFile({ url: 'https://site.test/', file: new Blob([new Uint8Array(300_000)]) }).catch((error: unknown) => error)
  const call = calls.at(-1)!
  call.upload.onprogress?.({ loaded: 300_000 })
  if (isDoubted)
    emit('ConnectionsRenewed')
  await vi.advanceTimersByTimeAsync(90_000)
  expect(call.isAborted).toBe(false)
  // Then it is dead after all.
  isLineFree = true
  onLine.mockReturnValue(true)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await lost).toMatchObject({ reason: 'timeout' })
})

it('gives a server more time that hasn\'t answered the last upload, until one is answered soon', async () => {
  async function upload(answeredAfter: number) {
    const done = uploadFile({ url: 'https://site.test/', file: new Blob(['a']) }).then(() => true, () => false)
    const call = calls.at(-1)!
    await vi.advanceTimersByTimeAsync(answeredAfter * 1000)
    // If the upload was given up before this, its promise is already rejected and the late answer
    // can't turn the result into true.
    call.onload()
    return done
  }
  const results = []
  // The uploads run in turn, as each depends on the one before. The first 30 seconds are too long,
  // the next two are accepted, and the answer after 1 second brings the short limit back for the
  // last.
  for (const seconds of [30, 30, 30, 1, 30])
    results.push(await upload(seconds))
  expect(results).toEqual([false, true, true, true, false])
})

import { expect, it, vi } from 'vitest'
import { emit } from './events'
import { uploadFile } from './upload'

const calls: FakeRequest[] = []

/** Takes over everything at once, as browsers do with what the phone can hold, and never answers. */
class FakeRequest {
  upload: { onprogress?: (event: object) => void } = {}
  onabort = () => {}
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
  ['a slow line may still carry two megabytes', 2_000_000, 2_000_000, false, 120],
  ['other connections turned out to be dead', 2_000_000, 2_000_000, true, 5],
  ['they did so while a large file was on its way', 4_000_000, 5_000_000, true, 5],
  ['they did so while the server may have worked on a large file', 5_000_000, 5_000_000, true, 60],
])('an upload counts as lost when %s', async (_, loaded, size, isDoubted, seconds) => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', FakeRequest)
  const lost = uploadFile({ url: 'https://site.test/', file: new Blob([new Uint8Array(size)]) }).catch((error: unknown) => error)
  const call = calls.at(-1)!
  call.upload.onprogress?.({ loaded })
  if (isDoubted)
    emit('ConnectionsRenewed')
  await vi.advanceTimersByTimeAsync(seconds * 1000 - 100)
  expect(call.isAborted).toBe(false)
  await vi.advanceTimersByTimeAsync(200)
  expect(await lost).toMatchObject({ reason: 'timeout' })
})

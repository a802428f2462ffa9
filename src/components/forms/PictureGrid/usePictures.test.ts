import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { CallFailed } from '@/core/callFailed'
import type { UploadResult } from '@/core/uploads.dto'
import { usePictures } from './usePictures'

const file = (path: string) => ({ path, file: new File([path], path) })

it('keeps the order of the pictures whichever upload ends first, and retries a failed one', async () => {
  const calls: { answer: (stored: UploadResult) => void, fail: (error: Error) => void, signal?: AbortSignal }[] = []
  const upload = vi.fn((_file: Blob, { signal }) => new Promise<UploadResult>((answer, fail) => calls.push({ answer, fail, signal })))
  const scope = effectScope()
  const { pictures, stored, add, retry, remove } = scope.run(() => usePictures({ most: 3, upload }))!

  add(['a', 'b', 'c', 'd'].map(file))
  expect([pictures.value.length, calls.length]).toEqual([3, 2])
  calls[1]!.answer({ path: 'b', url: '' })
  await flushPromises()
  calls[0]!.fail(new CallFailed('upload'))
  calls[2]!.answer({ path: 'c', url: '' })
  await flushPromises()
  expect([pictures.value.map(({ state }) => state), stored.value]).toEqual([['failed', 'done', 'done'], undefined])

  retry(pictures.value[0]!.id)
  calls[3]!.answer({ path: 'a', url: '' })
  await flushPromises()
  expect(stored.value?.map(({ path }) => path)).toEqual(['a', 'b', 'c'])

  remove(pictures.value[1]!.id)
  add([file('e')])
  expect(pictures.value.map(({ shown }) => shown)).toEqual(['a', 'c', 'e'])
  scope.stop()
  expect(calls[4]!.signal?.aborted).toBe(true)
})

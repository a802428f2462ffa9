/*
 * Checks what the member is told when a picture is saved to the album, downloaded in a browser, or
 * can't be saved. A stubbed shell stands for the phone, and the messages are read from a spy on
 * core.toast.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import type { Shell } from '@/platform/shell'
import { savePicture } from './savePicture'

const save = vi.fn<(path: string) => Promise<void>>()
const openSettings = vi.fn<() => Promise<void>>()

beforeEach(() => {
  openSettings.mockResolvedValue()
  vi.spyOn(core, 'toast').mockReturnValue(undefined)
  vi.stubGlobal('orvaneShell', { album: { save, openSettings } } satisfies Shell)
})
afterEach(() => vi.unstubAllGlobals())

// An undefined message means that no toast may appear at all, as after a cancellation.
it.each([
  ['saved', () => Promise.resolve(), '已保存到相册'],
  ['cancelled by the member', () => Promise.reject(new Error('save:fail cancel')), undefined],
  ['not saved', () => Promise.reject(new Error('disk full')), '保存失败'],
])('shows the result for a picture that was %s', async (_, result, message) => {
  save.mockImplementation(result)
  await savePicture(new Blob(['picture']))
  expect(vi.mocked(core.toast).mock.calls.map(([text]) => text)).toEqual(message ? [message] : [])
})

it('names no album in a browser, which only downloads the picture', async () => {
  // Without the shell, savePicture takes the way of a browser.
  vi.unstubAllGlobals()
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  vi.stubGlobal('fetch', async () => new Response())
  await savePicture(new Blob(['picture']), '', { done: '证书已保存至相册' })
  // The caller's text speaks of the album, so it must be changed to one about a download.
  expect(core.toast).toHaveBeenCalledWith('证书已下载', undefined, 'success')
})

it('offers the settings when access to the album is denied', async () => {
  save.mockRejectedValue(new Error('saveImageToPhotosAlbum:fail auth deny'))
  // Declined the first time and accepted the second, so only the second save may open the
  // settings.
  vi.spyOn(core, 'confirm').mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  await savePicture(new Blob(['picture']))
  expect(openSettings).not.toHaveBeenCalled()
  await savePicture(new Blob(['picture']))
  expect(openSettings).toHaveBeenCalledOnce()
  expect(core.toast).not.toHaveBeenCalled()
})

it('shows a message for a picture that can\'t be downloaded', async () => {
  // The request itself succeeds here; the status alone has to count as a failure.
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response('', { status: 404 }))
  await savePicture('https://site.test/a.png')
  expect(core.toast).toHaveBeenCalledWith('图片下载失败')
})

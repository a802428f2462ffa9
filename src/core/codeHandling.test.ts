/*
 * Feeds code texts to `scanResult` and `handleMiniProgramCodePayload` and checks where they lead:
 * a page, a call, a dialog or a toast. Paging, dialling and HTTP are mocked, while the dialogs are
 * the real `ui` state, which the cases answer themselves through `settle`.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { dial } from '@/platform/device'
import { request } from '@/platform/http'
import { openPage } from '@/platform/pages'
import { ui } from '@/platform/ui'
import { handleMiniProgramCodePayload, scanResult } from './codeHandling'

vi.mock('@/platform/pages', async original => ({ ...await original<object>(), openPage: vi.fn(async () => {}) }))
vi.mock('@/platform/device', async original => ({ ...await original<object>(), dial: vi.fn() }))
vi.mock('@/platform/http', async original => ({ ...await original<object>(), request: vi.fn() }))

beforeEach(() => {
  vi.clearAllMocks()
  // Dialogs live in shared state, so one that a case leaves open would otherwise still be there
  // for the next.
  ui.modal?.settle({ confirmed: false, text: '' })
  ui.sheet?.settle()
})

it.each([
  ['https://a.test/x', '/pages/web/index?url=https%3A%2F%2Fa.test%2Fx'],
  ['HTTPS://A.TEST', '/pages/web/index?url=https%3A%2F%2FA.TEST'],
  ['/page-member/scancode?data=abc', '/page-member/scancode?data=abc'],
  [`${location.origin}/?fromuid=7#/page-member/index?uid=7`, '/page-member/index?uid=7'],
])('follows %s', async (text, page) => {
  await scanResult(text, 1)
  expect(openPage).toHaveBeenCalledWith(page, 'replace', {})
})

// `g12f34` is one of the app's own codes, but `scanResult` singles out only contact cards by type,
// so it is treated as plain text. `tel:` is no link either, because the pattern wants a character
// after the colon.
it.each(['hello', 'g12f34', 'tel:', 'javascript:alert("/pages/")', 'net:javascript:alert(1)', 'core::logout'])('offers %s to be copied', async (text) => {
  // Not awaited: the promise stays pending until the copy dialog is answered.
  void scanResult(text)
  await vi.waitFor(() => expect(ui.modal).toMatchObject({ title: '扫描结果', content: text }))
  expect(openPage).not.toHaveBeenCalled()
})

it('dials a number and refuses an empty text', async () => {
  await scanResult('tel:10086')
  expect(dial).toHaveBeenCalledWith('10086')
  await scanResult('')
  expect(ui.toast?.text).toBe('扫描结果为空，请尝试重新扫码')
})

it.each([
  ['u7', '/page-member/index', { uid: 7, fromuid: 7 }],
  ['g12f34', '/page-group/detail', { gid: 12, fromuid: 34, scene: 'g12f34', invite_uid: 34, invite_source: 'scan' }],
])('opens %s in the app', async (code, page, query) => {
  expect(handleMiniProgramCodePayload(code)).toBe(true)
  // Picks the second entry of the sheet, opening inside the app; index 0 stands for the mini
  // program.
  ui.sheet?.settle(1)
  await flushPromises()
  expect(openPage).toHaveBeenCalledWith(page, 'push', query)
})

it.each([
  [{ appid: 'wx1' }, '暂未配置小程序原始ID'],
  [{ appid: 'wx1', original_id: 'gh_1' }, '暂时无法打开小程序'],
  [{ type: 'error', message: '' }, '网络异常'],
])('shows why the mini program of a group does not open: %j', async (reply, text) => {
  vi.mocked(request).mockResolvedValue({ status: 200, data: reply } as never)
  handleMiniProgramCodePayload('g12f34')
  ui.sheet?.settle(0)
  // One reason appears in a dialog and the others in toasts, so both texts are searched together.
  await vi.waitFor(() => expect(`${ui.modal?.content} ${ui.toast?.text}`).toContain(text))
})

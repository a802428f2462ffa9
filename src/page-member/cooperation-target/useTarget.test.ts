/*
 * Checks what doSave does when the first load brought a message instead of a record, so that the
 * form started with defaults. Before posting, doSave asks the server again; the second reply and
 * the member's answer decide between saving, showing the stored record and leaving the form alone.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { rememberOrigin } from '@/core/requestOrigin'
import { openTestPage } from '@/platform/testing'
import { useTarget } from './useTarget'

enableAutoUnmount(afterEach)

it.each([
  ['saves the form if the server still has none', { type: 'error', message: '暂无' }, true, 1, '新'],
  ['saves the form if the member replaces the stored one', { data: { hello_wechat: '旧' } }, true, 1, '新'],
  ['shows the stored one if the member prefers it', { data: { hello_wechat: '旧' } }, false, 0, '旧'],
  ['keeps the form of a member who has left the page', { data: { hello_wechat: '旧' }, page: 0 }, false, 0, '新'],
])('after a message instead of the record, %s', async (_, second, isWanted, saves, shown) => {
  // The first reply is used up by the load, the second by the check in doSave.
  const replies = [{ type: 'error', message: '忙' }, second]
  vi.spyOn(core, 'get').mockImplementation(async (route) => {
    const reply = route === 'ranking/profile' ? {} : replies.shift()!
    // The last case alone has a page, so only its reply gets an origin, and doSave stops without
    // asking.
    if ('page' in reply)
      rememberOrigin(reply, { page: 0, isReadOnly: true })
    return reply as never
  })
  const post = vi.spyOn(core, 'post').mockReset().mockResolvedValue({ type: 'success', message: '已保存' })
  vi.spyOn(core, 'confirm').mockResolvedValue(isWanted)
  const forms: ReturnType<typeof useTarget>[] = []
  await openTestPage({ setup: () => (forms.push(useTarget()), () => null) })
  await flushPromises()
  const { target, doSave } = forms[0]!
  target.value = { ...target.value!, hello_wechat: '新' }
  await doSave()
  expect(post).toHaveBeenCalledTimes(saves)
  expect(target.value.hello_wechat).toBe(shown)
})

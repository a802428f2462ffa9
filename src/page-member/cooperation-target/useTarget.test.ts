import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useTarget } from './useTarget'

enableAutoUnmount(afterEach)

it.each([
  ['the server still has none', { type: 'error', message: '暂无' }, true, 1],
  ['the member replaces the stored one', { data: { hello_wechat: '旧' } }, true, 1],
  ['the member prefers the stored one', { data: { hello_wechat: '旧' } }, false, 0],
])('after a message instead of the record, saves the form if %s', async (_, second, isWanted, saves) => {
  const replies = [{ type: 'error', message: '忙' }, second]
  vi.spyOn(core, 'get').mockImplementation(async route => (route === 'ranking/profile' ? {} : replies.shift()) as never)
  const post = vi.spyOn(core, 'post').mockReset().mockResolvedValue({ type: 'success', message: '已保存' })
  vi.spyOn(core, 'confirm').mockResolvedValue(isWanted)
  const forms: ReturnType<typeof useTarget>[] = []
  await openTestPage({ setup: () => (forms.push(useTarget()), () => null) })
  await flushPromises()
  const { target, doSave } = forms[0]!
  target.value = { ...target.value!, hello_wechat: '新' }
  await doSave()
  expect(post).toHaveBeenCalledTimes(saves)
  expect(target.value.hello_wechat).toBe(saves ? '新' : '旧')
})

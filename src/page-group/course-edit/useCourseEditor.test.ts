/*
 * Checks what the member is told after saving a new course, depending on whether the server's
 * answer names its id. Just one message may appear: store reports false when the id is missing, so
 * save adds nothing to the closing message.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useCourseEditor } from './useCourseEditor'

enableAutoUnmount(afterEach)

it.each([
  ['stays open for further changes', { id: 7 }, '已保存，可继续编辑或从群聊导入'],
  ['closes if the server gives no id', {}, '已保存'],
])('after saving, a new course %s', async (_, saved, text) => {
  vi.spyOn(core, 'checkGroupMaterialOpen').mockResolvedValue({ open: true } as never)
  // The page has no id in its query, so this answers the course list request, and isManager
  // decides whether a course may be created.
  vi.spyOn(core, 'get').mockResolvedValue({ type: 'success', isManager: true })
  vi.spyOn(core, 'post').mockResolvedValue({ type: 'success', ...saved })
  const toast = vi.spyOn(core, 'toast').mockReset().mockReturnValue()
  const editors: ReturnType<typeof useCourseEditor>[] = []
  await openTestPage({ setup: () => (editors.push(useCourseEditor()), () => null) }, { gid: 5 })
  await flushPromises()
  const { form, save } = editors[0]!
  form.title.value = '新课'
  await save()
  expect(toast.mock.calls.map(([shown]) => shown)).toEqual([text])
})

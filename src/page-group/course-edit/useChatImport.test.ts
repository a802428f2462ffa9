/*
 * Runs the chat import and the course editor together on one page, with a mocked server that
 * carries out the import although the request fails. The reload that follows is held back, which
 * shows that nothing is saved meanwhile and that a title typed in the meantime survives it.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { openTestPage } from '@/platform/testing'
import { useChatImport } from './useChatImport'
import { useCourseEditor } from './useCourseEditor'

const entry = (text: string) => ({ type: 'text', body: { text } })

it('loads the course after an import without an answer, and saves nothing before that', async () => {
  let items = [entry('一')]
  let arrive: (() => void) | undefined
  vi.spyOn(core, 'checkGroupMaterialOpen').mockResolvedValue({ open: true, reply: {} } as never)
  vi.spyOn(core, 'get').mockImplementation(async (route) => {
    if (route === 'group/course_chat_preview')
      return { type: 'success', messages: [{ id: 5, type: 'text', body: { text: '二' } }], has_more: false } as never
    // The first load has one entry and is answered at once; with two entries the reply waits until
    // the test calls arrive.
    if (items.length > 1)
      await new Promise<void>(resolve => arrive = resolve)
    return { course: { title: '课程' }, items, canEdit: true } as never
  })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(core, 'toast').mockReturnValue()
  const post = vi.spyOn(core, 'post').mockRejectedValue(new CallFailed('network'))
  let editor!: ReturnType<typeof useCourseEditor>
  let chat!: ReturnType<typeof useChatImport>
  await openTestPage({ setup: () => (editor = useCourseEditor(), chat = useChatImport(editor), () => null) }, { gid: 2, id: 3 })
  await flushPromises()
  chat.open()
  await flushPromises()
  chat.pickAll()

  items = [...items, entry('二')]
  await expect(chat.submit()).rejects.toThrow(CallFailed)
  await flushPromises()
  editor.form.title.value = '新标题'
  await editor.save()
  // The one call is the import itself. The save was refused, because sync marks the form as
  // outdated until the reload is through.
  expect(post).toHaveBeenCalledOnce()

  arrive!()
  await flushPromises()
  post.mockResolvedValue({ type: 'success' })
  await editor.save()
  const { data } = post.mock.lastCall![1] as { data: string }
  expect(JSON.parse(data)).toMatchObject({ title: '新标题', items: [{ body: { text: '一' } }, { body: { text: '二' } }] })
})

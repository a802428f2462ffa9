/*
 * Checks that switching a rule off right after its text was edited sends the new text, not the old
 * one. Replies to posts are held back and released by hand, which puts the switch either before
 * the answer to the save or into the reload after it.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useKeywords } from './useKeywords'

const rule = { id: 1, scope: 'private', keyword: '报价', reply: '稍后', priority: 0, enabled: 1, group_ids: [] }

it.each(['being saved', 'loaded again'])('sends the new text with the switch of a rule that is %s', async (moment) => {
  vi.spyOn(core, 'toast').mockReturnValue()
  const get = vi.spyOn(core, 'get').mockImplementation(async () => ({ items: [rule] }))
  const answers: ((reply: unknown) => void)[] = []
  const post = vi.spyOn(core, 'post').mockReset().mockImplementation(() => new Promise(resolve => answers.push(resolve as never)))
  let page!: ReturnType<typeof useKeywords>
  const screen = await openTestPage({ setup: () => (page = useKeywords(), () => null) })
  await flushPromises()

  // This reload never ends, so the new text can reach the list only through the accepted save.
  get.mockImplementation(() => new Promise(() => {}))
  page.openEditor(page.items.value[0])
  page.editor.value!.reply = '今天'
  void page.save()
  await flushPromises()
  if (moment === 'loaded again')
    answers[0]!({ type: 'success' })
  await flushPromises()
  void page.onToggle(page.items.value[0]!, false)
  await flushPromises()
  if (moment === 'being saved')
    answers[0]!({ type: 'success' })
  await flushPromises()
  // The second resolver exists only once the first request was answered, as requests wait for one
  // another.
  answers[1]!({ type: 'success' })
  await flushPromises()

  expect(post.mock.lastCall?.[1]).toMatchObject({ id: 1, reply: '今天', enabled: 0 })
  expect(page.items.value).toMatchObject([{ reply: '今天', enabled: 0 }])
  screen.unmount()
})

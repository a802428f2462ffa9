import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useLabels } from './useLabels'

const list = (...ids: number[]) => ({ labels: ids.map(id => ({ id, name: `label ${id}`, member_count: 0, member_preview: '' })) })

it('ignores a late list while a label is dragged, and restores the order after a refusal', async () => {
  const answers: ((reply: unknown) => void)[] = []
  vi.spyOn(core, 'ask').mockImplementation(() => new Promise(resolve => answers.push(resolve as never)))
  const post = vi.spyOn(core, 'post').mockResolvedValue({ type: 'error', message: '不行' })
  let page!: ReturnType<typeof useLabels>
  const screen = await openTestPage({ setup: () => (page = useLabels(), () => null) })
  const order = () => page.labels.value.map(({ id }) => id)
  answers[0]!(list(1, 2, 3))
  await flushPromises()

  void page.loadList()
  page.dragStarted()
  answers[1]!(list(3, 2, 1))
  await flushPromises()
  expect(order()).toEqual([1, 2, 3])

  page.labels.value = list(3, 1, 2).labels
  void page.dragEnded()
  await flushPromises()
  expect(post).toHaveBeenCalledExactlyOnceWith('friendlabel/save', { action: 'reorder', order_ids: '3,1,2' })
  expect(order()).toEqual([1, 2, 3])
  answers[2]!(list(1, 2, 3, 4))
  await flushPromises()
  expect(order()).toEqual([1, 2, 3, 4])
  screen.unmount()
})

/*
 * Opens the form on a test page with a mocked reply for each kind of earlier request, and checks
 * the resulting state together with the note.
 */
import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { core } from '@/core'
import { openTestPage } from '@/platform/testing'
import { useApply } from './useApply'

enableAutoUnmount(afterEach)

it.each([
  ['declined', { apply: -1, status: 0 }, 'idle'],
  ['pending', { apply: 1, status: 0 }, 'sent'],
  ['accepted', { apply: 1, status: 1 }, 'friended'],
])('opens with the note of a %s request', async (_, relation, state) => {
  // The declined case has `apply` -1: not pending, hence 'idle', yet still an earlier request
  // whose note is kept.
  vi.spyOn(core, 'ask').mockResolvedValue({ title: '', member: { uid: 5, nickname: '' }, friend: { id: 3, note: '你好', ...relation } })
  const forms: ReturnType<typeof useApply>[] = []
  await openTestPage({ setup: () => (forms.push(useApply()), () => null) }, { uid: 5 })
  await flushPromises()
  expect([forms[0]?.applyState.value, forms[0]?.postdata.note]).toEqual([state, '你好'])
})

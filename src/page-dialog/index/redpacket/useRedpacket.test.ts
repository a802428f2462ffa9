/*
 * Checks that a late answer for an earlier red packet doesn't replace the one tapped last.
 * Requests are held open and answered by hand in both orders.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import { core } from '@/core'
import type { Conversation } from '../conversation/useConversation'
import { useRedpacket } from './useRedpacket'

vi.mock('@/platform/pages', async original => ({ ...await original<object>(), usePage: () => ({ isOnTop: () => true }), preparePage: async () => {} }))

it.each([
  ['in the order of the taps', [1, 2]],
  ['the other way round', [2, 1]],
])('opens the red packet that was tapped last, when the answers come %s', async (_, order) => {
  // The resolver of each pending request, by the packet's id.
  const answers = new Map<unknown, (reply: unknown) => void>()
  vi.spyOn(core, 'get').mockImplementation((_, data) => new Promise(resolve => answers.set(data?.id, resolve as (reply: unknown) => void)))
  const chat = reactive({ redpacket: 0, owner: 7, data: { messages: [] } })
  // The scope stands in for a component, so that stopping it ends the composable's effects.
  const scope = effectScope()
  const { packet } = scope.run(() => useRedpacket({ chat } as unknown as Conversation))!
  for (const id of [1, 2]) {
    chat.redpacket = id
    // Lets the first tap take effect before the next id overwrites it; otherwise a watcher would
    // see only the last one.
    await flushPromises()
  }
  for (const id of order) {
    answers.get(id)!({ redpacket: { id, status: 1, remain: 1, touid: 0 } })
    await flushPromises()
  }
  // Packet 2 was tapped last, so it must win in both orders.
  expect(packet.value?.id).toBe(2)
  scope.stop()
})

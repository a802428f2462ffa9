/*
 * Checks what "select all" does when the label changes while its request is running. The mocked
 * post switches labels before it answers, and the result depends on the label shown at the end.
 */
import { expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { core } from '@/core'
import type { InviteCandidates } from './useInviteCandidates'
import { useSelection } from './useSelection'

it.each([
  ['selects all friends with the label', [2], [7, 8]],
  ['selects nobody if another label is shown by then', [3], []],
  ['selects them if the label is shown again by then', [3, 2], [7, 8]],
])('%s', async (_, shown, selected) => {
  const selectedLabelId = ref(2)
  const selectAllQuota = ref({ remaining: 3, used: 0, max: 3 })
  vi.spyOn(core, 'confirm').mockResolvedValue(true)
  vi.spyOn(core, 'toast').mockReturnValue()
  vi.spyOn(core, 'post').mockImplementation(async () => {
    for (const label of shown) {
      selectedLabelId.value = label
      // Lets the label watcher run between switches; otherwise going from 2 to 3 and back would
      // look like no change.
      await nextTick()
    }
    return { type: 'success', message: '', meta: { quota: { remaining: 2, used: 1, max: 3 }, uids: [6, 7, 8] } }
  })
  const { handleSelectAll, selectedUids } = useSelection(() => 9, { joinedMap: ref(new Set([6])), selectAllQuota, selectedLabelId } as unknown as InviteCandidates)
  await handleSelectAll()
  // The quota drops to 2 even when the selection is discarded. Uid 6 is missing because it has
  // joined already.
  expect([selectedUids.value, selectAllQuota.value.remaining]).toEqual([selected, 2])
})

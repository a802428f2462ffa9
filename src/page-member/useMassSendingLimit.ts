import { ref } from 'vue'
import { core } from '@/core'
import { positiveInteger } from '@/shared/positiveInteger'

/** How many messages to many people the member may still send today. */
export function useMassSendingLimit() {
  const massRemain = ref(0)

  async function checkMassLimit() {
    massRemain.value = positiveInteger(await core.get<unknown>('dialog/checkDailyMassSendingLimit', {}, { allowText: true }))
  }

  /** Counts a message, then reloads the limit. */
  async function useMassLimit() {
    await core.get('dialog/useDailyMassSendingLimit', { type: 'normal' }, { quiet: true }).catch(() => {})
    await checkMassLimit().catch(() => {})
  }

  return { massRemain, checkMassLimit, useMassLimit }
}

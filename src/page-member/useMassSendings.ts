import { ref } from 'vue'
import { core } from '@/core'
import { positiveInteger } from '@/shared/positiveInteger'

/** How often the member may still write to many at once today. */
export function useMassSendings() {
  const massRemain = ref(0)

  async function checkMassLimit() {
    massRemain.value = positiveInteger(await core.get('dialog/checkDailyMassSendingLimit'))
  }

  /** What is left is asked for once the server has counted this one. */
  async function useMassLimit() {
    await core.get('dialog/useDailyMassSendingLimit', { type: 'normal' }, { quiet: true }).catch(() => {})
    await checkMassLimit().catch(() => {})
  }

  return { massRemain, checkMassLimit, useMassLimit }
}

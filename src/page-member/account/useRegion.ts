import { nextTick, ref, shallowRef } from 'vue'
import type { Region } from '@/components/forms/citypicker/regions'
import type { Account } from './useAccount'

export function useRegion({ record, save }: Account) {
  const regionOpen = ref(false)
  /** The initial value of the picker. `turn` changes with each opening, so that the picker is created anew. */
  const start = shallowRef<Region & { turn: number }>()

  async function chooseRegion() {
    const { resideprovince: province, residecity: city, residedist: dist } = record.value.userinfo
    start.value = { province, city, dist, turn: (start.value?.turn ?? 0) + 1 }
    await nextTick()
    regionOpen.value = true
  }

  async function saveRegion({ province, city, dist }: Region) {
    if (await save({ resideprovince: province, residecity: city, residedist: dist }))
      regionOpen.value = false
  }

  return { regionOpen, start, chooseRegion, saveRegion }
}

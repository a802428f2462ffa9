import { computed, ref } from 'vue'
import { core } from '@/core'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { FollowLabel } from './followLabels.dto'

/** Where the list of labels leaves the one that another page is opened for. */
const handOffs = {
  'follow-label-add': 'follow_label_edit',
  'follow-label-mark': 'follow_label_mark',
  'follow-label-members': 'follow_label_members',
} as const

type LabelPage = keyof typeof handOffs

export function openLabelPage(page: LabelPage, { id, name }: FollowLabel) {
  storage.set(handOffs[page], { id, name })
  core.navito(`member/${page}`, { id })
}

/** The label that a page was opened for: its id is in the address, its name only with the list. */
export function useHandedOver(page: LabelPage) {
  const labelId = ref(0)
  const name = ref('')

  onLoad(({ id }) => {
    labelId.value = positiveInteger(id)
    if (page === 'follow-label-add' && !labelId.value)
      return
    const given = storage.get(handOffs[page])
    storage.remove(handOffs[page])
    if (isRecord(given) && positiveInteger(given.id) === labelId.value)
      name.value = String(given.name ?? '')
  })

  return { labelId, name, labelName: computed(() => name.value || `标签 #${labelId.value}`) }
}

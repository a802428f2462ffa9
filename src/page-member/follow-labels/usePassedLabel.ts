import { computed, ref } from 'vue'
import { core } from '@/core'
import { onLoad } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { isRecord } from '@/shared/values'
import type { FollowLabel } from './followLabels.dto'

/** Storage keys under which the list passes a label to each page. */
const storageKeys = {
  'follow-label-add': 'follow_label_edit',
  'follow-label-mark': 'follow_label_mark',
  'follow-label-members': 'follow_label_members',
} as const

type LabelPage = keyof typeof storageKeys

export function openLabelPage(page: LabelPage, { id, name }: FollowLabel) {
  storage.set(storageKeys[page], { id, name })
  core.navito(`member/${page}`, { id })
}

/** The label that a page was opened for. The query has its id; its name is passed in the storage. */
export function usePassedLabel(page: LabelPage) {
  const labelId = ref(0)
  const name = ref('')

  onLoad(({ id }) => {
    labelId.value = positiveInteger(id)
    if (page === 'follow-label-add' && !labelId.value)
      return
    const given = storage.get(storageKeys[page])
    storage.remove(storageKeys[page])
    if (isRecord(given) && positiveInteger(given.id) === labelId.value)
      name.value = String(given.name ?? '')
  })

  return { labelId, name, labelName: computed(() => name.value || `标签 #${labelId.value}`) }
}

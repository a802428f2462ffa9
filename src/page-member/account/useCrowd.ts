import { computed, ref } from 'vue'
import { core } from '@/core'
import { showActionSheet } from '@/platform/ui'
import type { CrowdCategory } from './account.dto'
import type { Account } from './useAccount'

const MAX_SHEET_ITEMS = 6

/** Chooses the crowd category that the member belongs to. */
export function useCrowd({ record, save }: Account) {
  const crowds = computed(() => record.value.crowd_categories.map(({ id, name }) => ({ id, name: name.trim() || '未命名' })))
  /** The list sheet is open, which is used if an action sheet would be too long. */
  const listOpen = ref(false)

  async function chooseCrowdCategory() {
    const choices = crowds.value
    if (!choices.length) {
      core.toast('暂无可选所属人群')
      return
    }
    if (choices.length > MAX_SHEET_ITEMS) {
      listOpen.value = true
      return
    }
    const chosen = choices[await showActionSheet(choices.map(({ name }) => name)) ?? -1]
    if (chosen)
      await updateCrowdCategory(chosen)
  }

  async function updateCrowdCategory({ id, name }: CrowdCategory) {
    listOpen.value = false
    await save({ crowd_category_id: id }, { crowd_category_id: id, crowd_category_name: name })
  }

  return { crowds, listOpen, chooseCrowdCategory, updateCrowdCategory }
}

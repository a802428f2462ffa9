/*
 * Keeps the state of a dialog in which a member enters how many people to follow and picks a label
 * for them. Price, balance and labels are requested on mount and again at each opening, without
 * holding up the dialog; if a request fails, the earlier values stay. Confirming checks the
 * number, closes the dialog and hands the order to the callback; nobody is followed here.
 */
import { computed, onMounted, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { toInteger } from '@/shared/values'
import type { AutoFollowPreview } from '@/utils/members/autoFollow/autoFollow.dto'
import { MAX_FOLLOWED } from '@/utils/members/autoFollow/runAutoFollow'

export interface AutoFollowOrder {
  count: number
  /** the label that the followed members get; 0 and an empty name for none */
  labelId: number
  labelName: string
}

interface FollowLabel { id: number, name: string }

const DEFAULT_COST = 10
/** ms for which a loaded price isn't requested again */
const PREVIEW_LIFETIME = 4000
const noLabel: FollowLabel = { id: 0, name: '不打标签' }

export function useAutoFollowForm(costPerUser: () => number, confirmed: (order: AutoFollowOrder) => void) {
  const showModal = ref(false)
  const count = ref('')
  const previewCost = ref(0)
  /** flow tickets; undefined until the server has answered */
  const balance = ref<number>()
  const labelOptions = shallowRef([noLabel])
  const labelIndex = ref(0)
  let previewedAt = 0

  // The first price that isn't 0 counts: the loaded one, then the caller's, then the default.
  const effectiveCost = computed(() => previewCost.value || costPerUser() || DEFAULT_COST)
  // The count is limited to 1 through MAX_FOLLOWED, so at a price of 10 an entry of 3 shows 30,
  // and one of 0 shows 10.
  const estimatedCost = computed(() => Math.min(MAX_FOLLOWED, Math.max(1, toInteger(count.value))) * effectiveCost.value)

  /** If this fails, the previous price stays. */
  async function loadPreview() {
    if (Date.now() - previewedAt < PREVIEW_LIFETIME)
      return
    // Set before the request, so that a call shortly afterwards doesn't send another while this
    // one is pending.
    previewedAt = Date.now()
    const reply = await core.get<AutoFollowPreview>('follow/autoFollowPreview', { uids: '' }, { quiet: true }).catch(() => undefined)
    if (!core.isSuccess(reply))
      return
    const { cost_per_user, balance: newBalance } = reply as AutoFollowPreview
    // A price of 0 keeps the previous one, whereas a balance of 0 is taken over.
    previewCost.value = cost_per_user || previewCost.value
    balance.value = newBalance ?? balance.value
  }

  async function loadLabels() {
    const reply = await core.get<{ labels?: FollowLabel[] }>('followlabel/labels', {}, { quiet: true }).catch(() => undefined)
    if (!reply?.labels)
      return
    // The selection is an index, so it is found again by id in the new list. A label that is gone
    // falls back to index 0, no label.
    const before = labelOptions.value[labelIndex.value]?.id
    labelOptions.value = [noLabel, ...reply.labels]
    labelIndex.value = Math.max(0, labelOptions.value.findIndex(({ id }) => id === before))
  }

  function ask() {
    void loadPreview()
    void loadLabels()
  }
  onMounted(ask)

  const isBlocked = () => effectiveCost.value > 0 && core.guardIosProductPayment()

  function open() {
    if (isBlocked())
      return
    count.value = ''
    showModal.value = true
    ask()
  }

  function confirm() {
    if (isBlocked())
      return
    const typed = count.value.trim()
    // Only plain digits count: 1.5, -3 or 1e1 become 0 and are refused, not limited as in the
    // estimate.
    const wanted = /^\d+$/.test(typed) ? Number(typed) : 0
    if (wanted < 1 || wanted > MAX_FOLLOWED) {
      core.toast('请输入 1-50 的数量')
      return
    }
    showModal.value = false
    // The balance changes, so it has to be loaded again.
    previewedAt = 0
    const { id: labelId, name } = labelOptions.value[labelIndex.value] ?? noLabel
    confirmed({ count: wanted, labelId, labelName: labelId ? name : '' })
  }

  return { showModal, count, balance, labelOptions, labelIndex, effectiveCost, estimatedCost, open, confirm }
}

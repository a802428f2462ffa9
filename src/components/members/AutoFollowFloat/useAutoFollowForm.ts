import { computed, onMounted, ref, shallowRef } from 'vue'
import { core } from '@/core'
import { toInteger } from '@/shared/values'
import type { AutoFollowPreview } from '@/utils/members/autoFollow/autoFollow.dto'
import { MOST_FOLLOWED } from '@/utils/members/autoFollow/run'

export interface AutoFollowOrder {
  count: number
  /** what those who are followed are filed under; 0 and an empty name for nothing */
  labelId: number
  labelName: string
}

interface FollowLabel { id: number, name: string }

const USUAL_COST = 10
/** ms in which the price isn't asked for again */
const PREVIEW_PAUSE = 4000
const noLabel: FollowLabel = { id: 0, name: '不打标签' }

export function useAutoFollowForm(costPerUser: () => number, confirmed: (order: AutoFollowOrder) => void) {
  const showModal = ref(false)
  const count = ref('')
  const previewCost = ref(0)
  /** flow tickets; unknown until the server has said so */
  const balance = ref<number>()
  const labelOptions = shallowRef([noLabel])
  const labelIndex = ref(0)
  let previewedAt = 0

  const effectiveCost = computed(() => previewCost.value || costPerUser() || USUAL_COST)
  const estimatedCost = computed(() => Math.min(MOST_FOLLOWED, Math.max(1, toInteger(count.value))) * effectiveCost.value)

  /** Without an answer, the price that is known holds. */
  async function loadPreview() {
    if (Date.now() - previewedAt < PREVIEW_PAUSE)
      return
    previewedAt = Date.now()
    const reply = await core.get<AutoFollowPreview>('follow/autoFollowPreview', { uids: '' }, { quiet: true }).catch(() => undefined)
    if (!core.isSuccess(reply))
      return
    const { cost_per_user, balance: held } = reply as AutoFollowPreview
    previewCost.value = cost_per_user || previewCost.value
    balance.value = held ?? balance.value
  }

  async function loadLabels() {
    const reply = await core.get<{ labels?: FollowLabel[] }>('followlabel/labels', {}, { quiet: true }).catch(() => undefined)
    if (!reply?.labels)
      return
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
    const wanted = /^\d+$/.test(typed) ? Number(typed) : 0
    if (wanted < 1 || wanted > MOST_FOLLOWED) {
      core.toast('请输入 1-50 的数量')
      return
    }
    showModal.value = false
    // What is held will be less.
    previewedAt = 0
    const { id: labelId, name } = labelOptions.value[labelIndex.value] ?? noLabel
    confirmed({ count: wanted, labelId, labelName: labelId ? name : '' })
  }

  return { showModal, count, balance, labelOptions, labelIndex, effectiveCost, estimatedCost, open, confirm }
}

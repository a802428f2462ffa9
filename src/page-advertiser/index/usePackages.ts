/*
 * Loads the packages on sale along with the member's group, advert slots and agreement, and
 * derives from that payload what can be selected. `data` holds the latest payload and the computed
 * values read from it, while the member's choices live in refs of their own and so outlast a
 * reload. applyPayload then corrects the choices that the new payload doesn't support, and
 * allocateFriends follows up on a pending order.
 */
import { computed, ref, shallowRef } from 'vue'
import { useBusy } from '@/composables/useBusy'
import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { onLoad, onShow } from '@/platform/pages'
import { isRefused, nestedPayloadOf } from '@/utils/requests/replyPayload'
import type { PackageList } from '../advertiser.dto'
import { packageDisableHint, pickFirstSelectablePackage, readPackages } from './packages'

/**
 * The packages on sale and the results of the member's adverts, reloaded whenever the page is shown. What the member has
 * chosen stays chosen while it is offered.
 */
export function usePackages() {
  // Shallow: the computed values update when the whole payload is replaced, not when a field
  // inside it is changed.
  const data = shallowRef<Partial<PackageList>>()
  const failed = ref(false)
  const highestPackageName = ref('')
  const selectedPackageId = ref('')
  const chosenAdSlotId = ref<number>()
  const agreementChecked = ref(false)
  const { runExclusive } = useBusy()
  let hasAllocatedFriends = false

  const packages = computed(() => readPackages(data.value?.packages ?? []))
  const groupid = computed(() => data.value?.user?.groupid ?? 0)
  const selectedPackage = computed(() => packages.value.find(({ id }) => id === selectedPackageId.value))
  const poolNodes = computed(() => data.value?.pool_nodes ?? [])
  // The chosen slot wins, then the one marked for preselection, then the first. A chosen id that
  // is no longer offered is kept, so it counts again if the slot returns.
  const currentAdSlot = computed(() =>
    poolNodes.value.find(({ id }) => id === chosenAdSlotId.value) ?? poolNodes.value.find(({ second }) => second === 1) ?? poolNodes.value[0])
  const agreement = computed(() => ({ title: data.value?.advertiser_agreement_title ?? '', url: data.value?.advertiser_agreement_url ?? '' }))

  const disableHint = (chosen = selectedPackage.value) => packageDisableHint(chosen, groupid.value)

  function applyPayload(payload: Partial<PackageList>) {
    // Must be read before `data` changes, since `agreement` is computed from it.
    const { title, url } = agreement.value
    data.value = payload
    // The tick survives a reload of the same agreement. A new title or link clears it, unless one
    // of them is now empty: then there is nothing to read and the box counts as ticked.
    if (agreement.value.title !== title || agreement.value.url !== url)
      agreementChecked.value = !agreement.value.title || !agreement.value.url
    // `packages` already reflects the new payload here, so an id that is no longer offered finds
    // nothing and a new package is picked.
    if (!selectedPackage.value)
      selectedPackageId.value = pickFirstSelectablePackage(packages.value, groupid.value)
  }

  /** Allocates the new contacts of a paid order. The server does so only on request. */
  function allocateFriends() {
    const { pending_friend_order_id: order_id = 0 } = data.value ?? {}
    if (order_id <= 0 || hasAllocatedFriends)
      return
    // Set before the call and never cleared, so reloading on each show doesn't repeat the request,
    // not even after it failed.
    hasAllocatedFriends = true
    core.post('advertiser/allocateFriends', { order_id }, { quiet: true }).catch(ignoreFailedCall)
  }

  const loadPackageList = () => runExclusive(async () => {
    failed.value = false
    try {
      const reply = await core.get<ServerReply>('advertiser/packageList')
      if (isRefused(reply)) {
        core.toast(String(reply.message || '加载失败'))
        // A failed reload keeps the earlier packages on screen; the failure state is for a page
        // that has nothing to show.
        failed.value = !data.value
        return
      }
      // Has to run before allocateFriends, which takes the order id from `data`.
      applyPayload(nestedPayloadOf<PackageList>(reply))
      allocateFriends()
    }
    catch (error) {
      failed.value = !data.value
      ignoreFailedCall(error)
    }
  })

  async function loadHighestPackage() {
    // After a failed call `reply` is undefined, which nestedPayloadOf has to accept for the name
    // to end up as ''.
    const reply = await core.get('advertiser/highestPackage', {}, { quiet: true }).catch(ignoreFailedCall)
    highestPackageName.value = nestedPayloadOf<{ highest_package?: { name: string } }>(reply).highest_package?.name ?? ''
  }

  onLoad(loadHighestPackage)
  onShow(loadPackageList)

  return { data, failed, loadPackageList, highestPackageName, packages, selectedPackageId, selectedPackage, disableHint, poolNodes, chosenAdSlotId, currentAdSlot, agreement, agreementChecked }
}

export type Packages = ReturnType<typeof usePackages>

/** A failed call has been reported already, or was made quietly. */
function ignoreFailedCall(error: unknown) {
  // Other errors are thrown on, so a fault in the code isn't swallowed along with failed calls.
  if (!(error instanceof CallFailed))
    throw error
}

import { computed, ref, type ShallowRef } from 'vue'
import { core } from '@/core'
import { paymentChannels } from '@/platform/payments'
import { refusePurchase } from './purchaseBlock'
import type { CashierData } from './pay.dto'
import { fallbackOf, firstChoice, isCashApp, isOffered, waysOf, type CashApp, type WayKey } from './ways'

/** How the member wants to pay. */
export function useWays(data: ShallowRef<CashierData | undefined>) {
  const way = ref<WayKey>()
  /** which app pays the cash beside the points */
  const cashApp = ref<CashApp>()
  const ways = computed(() => data.value ? waysOf(data.value) : [])
  const cashApps = computed(() => ways.value.filter(isCashApp))
  /** what was chosen before a friend was to pay */
  let before: WayKey | undefined
  let isFirst = true

  /** A choice that is still offered stays. */
  async function renew() {
    if (isFirst && data.value) {
      isFirst = false
      // Only the choice of an app has to wait: who pays at once finds their own accounts chosen.
      way.value ??= firstChoice(data.value, [])
      const apps = await paymentChannels()
      way.value ??= firstChoice(data.value, apps)
      if (!ways.value.length && !apps.length)
        core.toast('暂无可用的支付方式')
    }
    else if (way.value && !isOffered(ways.value, way.value)) {
      way.value = fallbackOf(ways.value)
    }
  }

  function choose(key: WayKey) {
    const chosen = ways.value.find(way => way.key === key)
    if (!chosen || !data.value || refusePurchase(data.value))
      return
    if (chosen.short) {
      core.toast(`${chosen.short}不足`)
      return
    }
    const isToggle = key === 'friend' || key === 'combined'
    if (isToggle && way.value === key) {
      way.value = key === 'friend' && isOffered(ways.value, before) ? before : fallbackOf(ways.value)
      return
    }
    if (key === 'friend')
      before = way.value
    if (key === 'combined' && !isOffered(cashApps.value, cashApp.value))
      cashApp.value = cashApps.value[0]?.key
    way.value = key
  }

  return { way, ways, cashApp, cashApps, renew, choose }
}

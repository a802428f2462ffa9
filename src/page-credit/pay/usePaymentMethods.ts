import { computed, ref, type ShallowRef } from 'vue'
import { core } from '@/core'
import { paymentChannels } from '@/platform/payments'
import { refusePurchase } from './purchaseBlock'
import type { CashierData } from './pay.dto'
import { fallbackMethod, defaultMethod, isCashApp, isOffered, methodsOf, type CashApp, type PaymentMethodKey } from './paymentMethods'

/** How the member wants to pay. */
export function usePaymentMethods(data: ShallowRef<CashierData | undefined>) {
  const method = ref<PaymentMethodKey>()
  /** which app pays the cash beside the points */
  const cashApp = ref<CashApp>()
  const methods = computed(() => data.value ? methodsOf(data.value) : [])
  const cashApps = computed(() => methods.value.filter(isCashApp))
  /** what was chosen before a friend was to pay */
  let before: PaymentMethodKey | undefined
  let isFirst = true

  /** A choice that is still offered stays. */
  async function renew() {
    if (isFirst && data.value) {
      isFirst = false
      // Only the choice of an app has to wait: who pays at once finds their own accounts chosen.
      method.value ??= defaultMethod(data.value, [])
      const apps = await paymentChannels()
      method.value ??= defaultMethod(data.value, apps)
      if (!methods.value.length && !apps.length)
        core.toast('暂无可用的支付方式')
    }
    else if (method.value && !isOffered(methods.value, method.value)) {
      method.value = fallbackMethod(methods.value)
    }
  }

  function choose(key: PaymentMethodKey) {
    const chosen = methods.value.find(method => method.key === key)
    if (!chosen || !data.value || refusePurchase(data.value))
      return
    if (chosen.short) {
      core.toast(`${chosen.short}不足`)
      return
    }
    const isToggle = key === 'friend' || key === 'combined'
    if (isToggle && method.value === key) {
      method.value = key === 'friend' && isOffered(methods.value, before) ? before : fallbackMethod(methods.value)
      return
    }
    if (key === 'friend')
      before = method.value
    if (key === 'combined' && !isOffered(cashApps.value, cashApp.value))
      cashApp.value = cashApps.value[0]?.key
    method.value = key
  }

  return { method, methods, cashApp, cashApps, renew, choose }
}

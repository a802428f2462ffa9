import { computed, ref, type ShallowRef } from 'vue'
import { core } from '@/core'
import { paymentChannels } from '@/platform/payments'
import type { CashierData } from './pay.dto'
import { defaultMethod, fallbackMethod, isCashApp, isOffered, methodsOf, type CashApp, type PaymentMethodKey } from './paymentMethods'
import { refusePurchase } from './purchaseBlock'

/** The payment methods of the cashier, and the chosen one. */
export function usePaymentMethods(data: ShallowRef<CashierData | undefined>) {
  const method = ref<PaymentMethodKey>()
  /** the app that pays the cash part of a combined payment */
  const cashApp = ref<CashApp>()
  const methods = computed(() => data.value ? methodsOf(data.value) : [])
  const cashApps = computed(() => methods.value.filter(isCashApp))
  /** the method chosen before "friend" */
  let previous: PaymentMethodKey | undefined
  let isFirst = true

  /** Chooses a default at first; later keeps the choice while it is available. */
  async function renew() {
    if (isFirst && data.value) {
      isFirst = false
      // The member's own accounts are chosen at once; only the choice of an app has to wait for the phone's list.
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
      method.value = key === 'friend' && isOffered(methods.value, previous) ? previous : fallbackMethod(methods.value)
      return
    }
    if (key === 'friend')
      previous = method.value
    if (key === 'combined' && !isOffered(cashApps.value, cashApp.value))
      cashApp.value = cashApps.value[0]?.key
    method.value = key
  }

  return { method, methods, cashApp, cashApps, renew, choose }
}

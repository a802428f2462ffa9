import { core } from '@/core'
import { IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE } from '@/core/purchaseGate'
import type { CashierData } from './pay.dto'

export const isBlocked = ({ iosProductPaymentPolicy }: CashierData): boolean => iosProductPaymentPolicy.purchaseBlocked

/** Every method to pay asks this first and stops when it returns true: the member has then been told why. */
export function refusePurchase(data: CashierData): boolean {
  if (!isBlocked(data))
    return false
  const { message: reason, webPurchaseUrl: webUrl } = data.iosProductPaymentPolicy
  const message = reason || IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE
  // The server alone decides; the gate only knows how to tell it on an iPhone.
  if (!core.guardIosProductPayment({ message, webUrl }))
    core.toast(message)
  return true
}

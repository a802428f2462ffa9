import { core } from '@/core'
import { IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE } from '@/core/purchaseGate'
import type { CashierData } from './pay.dto'

export const isBlocked = ({ iosProductPaymentPolicy }: CashierData): boolean => iosProductPaymentPolicy.purchaseBlocked

/** Call before every payment. True when the purchase is blocked; the member has been told why. */
export function refusePurchase(data: CashierData): boolean {
  if (!isBlocked(data))
    return false
  const { message: reason, webPurchaseUrl: webUrl } = data.iosProductPaymentPolicy
  const message = reason || IOS_PRODUCT_PAYMENT_DISABLED_MESSAGE
  // The server decides; the guard shows its own dialog on an iPhone only.
  if (!core.guardIosProductPayment({ message, webUrl }))
    core.toast(message)
  return true
}

import { core } from '@/core'
import { onTop } from '@/core/openModes'

declare module '@/platform/events' {
  interface AppEvents {
    /** An order has been paid in the cashier of this phone. */
    ProxyPayPaid: { tid: string }
  }
}

export interface CashierQuery {
  /** the order, as the server made it */
  tid: string
  /** the page that the member came from, and the one to return to: the same word leads back */
  fp?: string
  tp?: string
  /** the route to open after the payment, before any other */
  success_to?: string
}

/** Encoded, since an address may be among them. */
function cashierRoute(query: CashierQuery): string {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined && value !== '')
  return `credit/pay?${pairs.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')}`
}

/**
 * Opens the cashier, which pays every order. What follows a payment is on the server already; a page that shows it
 * hears of it with `useEvent('ProxyPayPaid', ({ tid }) => …)`, or reloads when it is shown again.
 */
export const openCashier = (query: CashierQuery, mode: number = onTop) => core.navito(cashierRoute(query), {}, mode)

/** For a page that ends with its order: says what comes, then the cashier takes its place. */
export const moveToCashier = (query: CashierQuery, text = '即将进入支付...') => core.toast(text, cashierRoute(query), 'success')

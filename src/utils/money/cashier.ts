import { core } from '@/core'
import { inPlace, onTop } from '@/core/openModes'

declare module '@/platform/events' {
  interface AppEvents {
    /** An order has been paid in the cashier of this phone. */
    ProxyPayPaid: { tid: string }
  }
}

export interface CashierQuery {
  /** the order's id from the server */
  tid: string
  /** the page that the member came from (`fp`) and the page to return to (`tp`); if both are equal, the cashier goes back */
  fp?: string
  tp?: string
  /** the route to open after the payment, before any other */
  success_to?: string
}

/** Values are encoded, since they may be addresses. */
function cashierRoute(query: CashierQuery): string {
  const pairs = Object.entries(query).filter(([, value]) => value !== undefined && value !== '')
  return `credit/pay?${pairs.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')}`
}

/**
 * Opens the cashier to pay an order. The server performs what follows from the payment. Pages that show the result use
 * `useEvent('ProxyPayPaid', ({ tid }) => …)`, or reload when they are shown again.
 */
export const openCashier = (query: CashierQuery, mode: number = onTop) => core.navito(cashierRoute(query), {}, mode)

/** For a new order: shows a message, then opens the cashier, which replaces the page unless `mode` says otherwise. */
export const moveToCashier = (query: CashierQuery, text = '即将进入支付...', mode: number = inPlace) => core.toast(text, cashierRoute(query), 'success', mode)

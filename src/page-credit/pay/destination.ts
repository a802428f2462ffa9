import { core } from '@/core'
import { decoded } from '@/platform/decoded'

/** Where the cashier was opened from, and where it should lead. */
export interface Origin {
  fp: string
  tp: string
  successTo: string
}

/** Openers may hand on what they got encoded. Only a page of the app may follow a payment, whoever wrote the address. */
export function readSuccessTo(value = ''): string {
  const route = decoded(decoded(value))
  const isRoute = !/^[\s\w+.-]*:/.test(route) && !core.page(route).startsWith('/pages/web/')
  return isRoute ? route : ''
}

/** After the socket's word. */
export const afterSocket = ({ fp, tp, successTo }: Origin, redirect = '') => successTo || (tp && tp === fp ? 'back' : redirect)

/** After the server's answer; `redirect` is the order's own. */
export const afterAnswer = ({ fp, tp, successTo }: Origin, redirect = '') => successTo || (!fp || fp === tp ? 'back' : redirect)

import { core } from '@/core'
import { safePeerLink } from '@/core/peerLink'
import { decoded } from '@/platform/decoded'

/** The page that opened the cashier, and the page to open after the payment. */
interface Origin {
  fp: string
  tp: string
  successTo: string
}

/** The value may be encoded twice. Links to other sites are dropped, because anybody can write the address. */
export function readSuccessTo(value = ''): string {
  const route = decoded(decoded(value))
  const isRoute = !/^[\s\w+.-]*:/.test(route) && !core.page(route).startsWith('/pages/web/')
  return isRoute && safePeerLink(route) ? route : ''
}

/** The next page when the socket confirms the payment. */
export const afterSocket = ({ fp, tp, successTo }: Origin, redirect = '') => successTo || (tp && tp === fp ? 'back' : redirect)

/** The next page when a reply confirms the payment; `redirect` comes from the order. */
export const afterAnswer = ({ fp, tp, successTo }: Origin, redirect = '') => successTo || (!fp || fp === tp ? 'back' : redirect)

import { storage } from '@/platform/storage'
import { urlParams } from './addresses'
import { positiveInteger } from '@/shared/positiveInteger'
import { state } from './state'

function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  }
  catch {
    return undefined
  }
}

/** Who sent this visitor: an address in `q`, the content of a scanned code, counts instead of the query's own fields. */
function referrerOf(query: Record<string, string>): number {
  const address = query.q ? decoded(query.q) : undefined
  if (address === undefined)
    return positiveInteger(query.fromuid || query.formuid)
  return positiveInteger(urlParams(address, 'fromuid') || urlParams(address, 'formuid'))
}

/** The sign-in belongs to this referrer from now on, and a visitor is asked for it. */
export function rememberReferrer(query: Record<string, string>): void {
  const referrer = referrerOf(query)
  if (!referrer)
    return
  state.agentid = referrer
  storage.set('redirect_fromuid', referrer)
  storage.set('launch_require_login_prompt', 1)
}

import { storage } from '@/platform/storage'
import { positiveInteger } from '@/shared/positiveInteger'
import { urlParams } from './addresses'
import { state } from './state'
import { LOGIN_PROMPT_KEY, REFERRER_KEY } from './storageKeys'

function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  }
  catch {
    return undefined
  }
}

/** The uid of the referrer. An address in `q`, from a scanned code, takes precedence over the query's own fields. */
function referrerOf(query: Record<string, string>): number {
  const address = query.q ? decoded(query.q) : undefined
  if (address === undefined)
    return positiveInteger(query.fromuid || query.formuid)
  return positiveInteger(urlParams(address, 'fromuid') || urlParams(address, 'formuid'))
}

/** Credits the next sign-in to this referrer and makes the app ask visitors to sign in. */
export function rememberReferrer(query: Record<string, string>): void {
  const referrer = referrerOf(query)
  if (!referrer)
    return
  state.agentid = referrer
  storage.set(REFERRER_KEY, referrer)
  storage.set(LOGIN_PROMPT_KEY, 1)
}

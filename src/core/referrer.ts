import { urlParams } from './addresses'
import { positiveInteger } from './positiveInteger'

function decoded(text: string) {
  try {
    return decodeURIComponent(text)
  }
  catch {
    return undefined
  }
}

/** Who sent this visitor: an address in `q`, the content of a scanned code, counts instead of the query's own fields. */
export function referrerOf(query: Record<string, string>): number {
  const address = query.q ? decoded(query.q) : undefined
  if (address === undefined)
    return positiveInteger(query.fromuid || query.formuid)
  return positiveInteger(urlParams(address, 'fromuid') || urlParams(address, 'formuid'))
}

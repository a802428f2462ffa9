import { core } from '@/core'
import type { PageQuery } from '@/core/navigation'

/** One of the links that members keep: a phone number is called, everything else might have been written by anybody. */
export function openMemberLink(link: string, query: PageQuery = {}) {
  if (/^tel:[+\d-]+$/.test(link))
    core.navito(link)
  else
    core.openPeerLink(link, /^\s*http/i.test(link) ? {} : query)
}

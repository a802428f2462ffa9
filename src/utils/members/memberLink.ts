import { core } from '@/core'
import type { PageQuery } from '@/core/navigation'

/** Opens a link that a member has entered. Phone numbers are called; all other links are untrusted. */
export function openMemberLink(link: string, query: PageQuery = {}) {
  if (/^tel:[+\d\s-]+$/.test(link))
    core.navito(link)
  else
    core.openPeerLink(link, /^\s*http/i.test(link) ? {} : query)
}

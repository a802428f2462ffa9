import { core } from '@/core'
import type { PageQuery } from '@/core/navigation'

/** Opens a link that a member has entered. It may call a number, but no service code, or open a mini program; all others are untrusted. */
export function openMemberLink(link: string, query: PageQuery = {}) {
  if (/^(?:tel:[^*#]+$|weapp:)/.test(link))
    core.navito(link)
  else
    core.openPeerLink(link, /^\s*http/i.test(link) ? {} : query)
}

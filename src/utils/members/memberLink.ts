import { core } from '@/core'
import type { PageQuery } from '@/core/navigation'
import { onTop } from '@/core/openModes'

/**
 * Opens a link that a member has entered. It may call a number, but no service code, or open a mini program; all others
 * are untrusted. `own`: what the app itself tells the page, such as the chat in which the link was tapped.
 */
export function openMemberLink(link: string, own: PageQuery = {}) {
  if (/^(?:tel:[^*#]+$|weapp:)/.test(link))
    core.navito(link)
  else
    core.openPeerLink(link, {}, onTop, { own: /^\s*http/i.test(link) ? {} : own })
}

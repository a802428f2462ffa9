import type { NavRow } from '@/core/configuration.dto'
import { decoded } from '@/platform/decoded'

/** One tab of the bottom bar, as the server sends it. */
export interface FootNav extends NavRow {
  /** an additional style name */
  extra?: string
  /** a dot without a number */
  badge?: boolean
  badgeNum?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Asks the home page to show a tab; `index` is its position in the bar. */
    checkoutBar: { index?: number, key?: string }
    dialogsTabDoubleTap: void
  }
}

const personalKeys = ['dialogs', 'mine', 'contacts']

/** Whether a visitor has to sign in before opening the tab. */
export function needsMember({ key }: Pick<FootNav, 'key'>): boolean {
  return personalKeys.includes(key)
}

/** The address of the page that a tab opens. The address of a web tab contains it as an encoded parameter. */
export function nativeUrl(url: string): string {
  if (!url.includes('%'))
    return url
  return decoded(url.replace(/^web\/\w+\?url=/, '').replace('&bar=1', '').replace(/&title=\S*$/, ''))
}

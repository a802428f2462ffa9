import type { NavRow } from '@/core/configuration.dto'
import { decoded } from '@/platform/decoded'

/** One tab of the bottom bar, as the server sends it. */
export interface FootNav extends NavRow {
  /** an additional style name */
  extra?: string
  /** a mark without a number */
  badge?: boolean
  badgeNum?: number
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The home page is to show this tab; `index` is its place in the bar. */
    checkoutBar: { index?: number, key?: string }
    dialogsTabDoubleTap: void
  }
}

const personalKeys = ['dialogs', 'mine', 'contacts']

/** A visitor is asked to sign in first. */
export function needsMember({ key }: Pick<FootNav, 'key'>): boolean {
  return personalKeys.includes(key)
}

/** The address that a tab stands for: that of a web tab is the encoded one inside its own. */
export function nativeUrl(url: string): string {
  if (!url.includes('%'))
    return url
  return decoded(url.replace(/^web\/\w+\?url=/, '').replace('&bar=1', '').replace(/&title=\S*$/, ''))
}

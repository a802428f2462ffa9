import type { UserSettings } from '@/core/session.dto'

/** What the server tells about the member's account; the switches themselves are the core's `userset`. */
export interface AccountRecord {
  title: string
  /** The member has a login password. */
  repassport: boolean
  /** What is bound; an empty text where nothing is. */
  account: { mobile: string, weixin: string, qq: string }
  /** The member may ask for the account to be closed. */
  cancellation: boolean
  /** Such a request waits for an administrator. */
  cancellation_pending: boolean
  /** Members sign in with other providers here. */
  quicklogin: boolean
}

export type SettingsReply = AccountRecord & { userset?: UserSettings }

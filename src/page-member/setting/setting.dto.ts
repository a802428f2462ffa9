import type { UserSettings } from '@/core/session.dto'

/** The member's account settings. The switches are in the core's `userset`. */
export interface AccountRecord {
  title: string
  /** The member has a login password. */
  repassport: boolean
  /** Accounts bound to the member; empty if there is none. */
  account: { mobile: string, weixin: string, qq: string }
  /** The member can request to close the account. */
  cancellation: boolean
  /** A request to close the account waits for an administrator. */
  cancellation_pending: boolean
  /** The site supports sign-in with other providers. */
  quicklogin: boolean
}

export type SettingsReply = AccountRecord & { userset?: UserSettings }

import type { ContactRow } from '@/shared/contactsCompact'

export interface FriendRow extends Partial<ContactRow> {
  fuid: number
  /** the friend's own name */
  nickname?: string
}

export interface FriendGroup {
  letter?: string
  list: FriendRow[]
}

/** The reply of "friend". */
export interface FriendListReply {
  data: FriendGroup[]
  totals: number
}

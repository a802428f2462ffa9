import type { CompactContactRow } from '@/shared/contactsCompact'

/** The reply of "friend/contacts_sync": the whole list, or in the mode "delta" the changes since a version. */
export interface ContactsSyncReply {
  ok: boolean
  mode?: 'snapshot' | 'delta'
  ver: number
  total?: number
  letters?: string[]
  digest?: string
  rows?: CompactContactRow[]
  truncated?: boolean
  unchanged?: boolean
  changed?: CompactContactRow[]
  /** the uids of all current friends */
  fuids?: number[]
}

import type { CompactContactRow } from '@/shared/contactsCompact'

/** The reply of "friend/contacts_sync": the whole list, or with the mode "delta" what has changed since a version. */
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
  /** everybody who is a friend now */
  fuids?: number[]
}

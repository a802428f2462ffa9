import type { ContactRow } from '@/core/contactsCompact'

export interface ContactsPageReply {
  total: number
  list: ContactRow[]
  letters: string[]
}

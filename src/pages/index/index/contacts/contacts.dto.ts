/*
 * Describes one page of contacts; `total` helps decide whether another follows.
 */
import type { ContactRow } from '@/shared/contactsCompact'

export interface ContactsPageReply {
  total: number
  list: ContactRow[]
  letters: string[]
}

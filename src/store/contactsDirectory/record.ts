import type { CompactContactRow } from '@/core/contactsCompact'

/** How many friends stand under a letter; a letter without any has no bucket. */
export interface ContactsBucket {
  /** "A" to "Z", or "#" */
  l: string
  /** above 0 */
  c: number
}

/** The reply of "friend/contacts_window": some friends of one letter, in the order of their uids. */
export interface ContactsWindow {
  ok: true
  stale: false
  revision: string
  l: string
  rows: CompactContactRow[]
  /** uids, 0 without rows */
  first_fuid: number
  last_fuid: number
  has_before: boolean
  has_after: boolean
  /** 64 hexadecimal digits; the app doesn't compute them */
  checksum: string
}

/** What a list is like, without its friends. */
export interface ContactsSummary {
  /** digits: the version of the member's whole list */
  revision: string
  total: number
  /** "A" first, "#" last */
  buckets: ContactsBucket[]
  /** most rows of a letter's first window */
  page_size: number
  /** most rows of any other */
  max_page_size: number
}

interface FullManifest extends ContactsSummary {
  ok: true
  stale: false
  unchanged: false
  /** of the first letter; null without friends */
  first_window: ContactsWindow | null
}

/** The reply of "friend/contacts_manifest": the list's summary, or that the app knows it already. */
export type ContactsManifest = FullManifest | { ok: true, stale: false, unchanged: true, revision: string }

/** Either route's refusal. */
export interface ContactsRefusal {
  ok: false
  error: string
  /** the app asked for a version that is gone */
  stale: boolean
}

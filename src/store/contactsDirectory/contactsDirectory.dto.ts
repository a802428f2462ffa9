import type { CompactContactRow, ContactRow } from '@/shared/contactsCompact'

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
  /** digits: the version of the member's whole list */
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

interface FullManifest {
  ok: true
  stale: false
  unchanged: false
  revision: string
  total: number
  /** "A" first, "#" last */
  buckets: ContactsBucket[]
  /** most rows of a letter's first window */
  page_size: number
  /** most rows of any other */
  max_page_size: number
  /** of the first letter; null without friends */
  first_window: ContactsWindow | null
}

/** The reply of "friend/contacts_manifest": what the member's list is like, or that the app knows it already. */
export type ContactsManifest = FullManifest | { ok: true, stale: false, unchanged: true, revision: string }

/** Either route's refusal. */
export interface ContactsRefusal {
  ok: false
  error: string
  /** the app asked for a version that is gone */
  stale: boolean
}

/** A window as the app keeps it. */
export interface ContactPage {
  /** uid, revision, letter and cursor */
  key: string
  /** the member whose friends they are */
  uid: number
  revision: string
  letter: string
  /** "i" for a letter's first rows, "a:7" for those after friend 7, "b:7" for those before */
  cursor: string
  rows: CompactContactRow[]
  /** uids, 0 without rows */
  firstFuid: number
  lastFuid: number
  hasBefore: boolean
  hasAfter: boolean
  serverChecksum: string
  /** milliseconds */
  touchedAt: number
}

/** A manifest as the app keeps it. */
export interface StoredContactsManifest {
  uid: number
  revision: string
  total: number
  buckets: ContactsBucket[]
  pageSize: number
  maxPageSize: number
  /** where the member is in the list */
  activeLetter: string
  /** milliseconds; when the server last said that it is right */
  lastVerifiedAt: number
}

interface HeaderRow {
  rowType: 'header'
  /** the same for the same row, whatever stands around it */
  qv_stable_key: string
  letter: string
}

export type ContactDisplayRow = { rowType: 'contact', qv_stable_key: string } & ContactRow

export type ContactRenderRow = HeaderRow | ContactDisplayRow

/** A few pages that follow each other, as one list. */
export interface ContactsSegment {
  pageKeys: string[]
  renderRows: ContactRenderRow[]
  contactCount: number
  firstFuid: number
  lastFuid: number
  firstLetter: string
  lastLetter: string
  hasBefore: boolean
  hasAfter: boolean
}

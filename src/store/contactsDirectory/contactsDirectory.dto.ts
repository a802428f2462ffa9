import type { CompactContactRow, ContactRow } from '@/shared/contactsCompact'

/** The number of friends with an index letter. Letters without friends have no bucket. */
export interface ContactsBucket {
  /** "A" to "Z", or "#" */
  l: string
  /** above 0 */
  c: number
}

/** The reply of "friend/contacts_window": a page of friends with the same letter, sorted by uid. */
export interface ContactsWindow {
  ok: true
  stale: false
  /** version of the member's complete list, as digits */
  revision: string
  l: string
  rows: CompactContactRow[]
  /** uids of the first and last row; 0 without rows */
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
  /** maximum number of rows in the first window of a letter */
  page_size: number
  /** maximum number of rows in any other window */
  max_page_size: number
  /** the first window of the first letter; null without friends */
  first_window: ContactsWindow | null
}

/** The reply of "friend/contacts_manifest": an overview of the list, unless the app has this revision already. */
export type ContactsManifest = FullManifest | { ok: true, stale: false, unchanged: true, revision: string }

/** The error reply of both routes. */
export interface ContactsRefusal {
  ok: false
  error: string
  /** The requested revision is outdated. */
  stale: boolean
}

/** A window as the app caches it. */
export interface ContactPage {
  /** uid, revision, letter and cursor */
  key: string
  /** the member whose friends these are */
  uid: number
  revision: string
  letter: string
  /** "i" for a letter's first rows, "a:7" for those after friend 7, "b:7" for those before */
  cursor: string
  rows: CompactContactRow[]
  /** uids of the first and last row; 0 without rows */
  firstFuid: number
  lastFuid: number
  hasBefore: boolean
  hasAfter: boolean
  serverChecksum: string
  /** ms; when the page was cached */
  touchedAt: number
}

/** A manifest as the app stores it. */
export interface StoredContactsManifest {
  uid: number
  revision: string
  total: number
  buckets: ContactsBucket[]
  pageSize: number
  maxPageSize: number
  /** the letter at which the list opens */
  activeLetter: string
  /** ms; when the server last confirmed the revision */
  lastVerifiedAt: number
}

interface HeaderRow {
  rowType: 'header'
  /** identifies the row in every segment */
  qv_stable_key: string
  letter: string
}

export type ContactDisplayRow = { rowType: 'contact', qv_stable_key: string } & ContactRow

export type ContactRenderRow = HeaderRow | ContactDisplayRow

/** Consecutive pages, merged into one list. */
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

import { type CompactContactRow, expandRow, sortCompact } from '@/shared/contactsCompact'
import type { ContactPage, ContactRenderRow, ContactsBucket, ContactsSegment } from './contactsDirectory.dto'
import { contactPageKey, ContactsValidationError, normalizeContactLetter } from './format'

/* A segment is the part of the directory that is displayed: a few consecutive pages, however many friends there are. */

export const CONTACTS_MAX_SEGMENT_PAGES = 4
export const CONTACTS_MAX_SEGMENT_CONTACTS = 1500

type Pages = ReadonlyMap<string, ContactPage>

/** Merges pages into one sorted list without duplicates, with a heading before each letter. */
export function flattenContactPages(pageKeys: string[], pages: Pages, { maxContacts = 0 } = {}): ContactsSegment {
  const found = pageKeys.flatMap(key => pages.get(key) ?? [])
  const byUid = new Map(found.flatMap(page => page.rows.map(row => [row.u, row] as const)))
  const rows = sortCompact([...byUid.values()]).slice(0, maxContacts || CONTACTS_MAX_SEGMENT_CONTACTS)
  const [first, last] = [rows[0], rows.at(-1)]
  return {
    pageKeys: pageKeys.slice(0, CONTACTS_MAX_SEGMENT_PAGES),
    renderRows: rows.flatMap((row, index) => [...row.l === rows[index - 1]?.l ? [] : [headerOf(row)], contactOf(row)]),
    contactCount: rows.length,
    firstFuid: first?.u ?? 0,
    lastFuid: last?.u ?? 0,
    firstLetter: first?.l ?? '',
    lastLetter: last?.l ?? '',
    hasBefore: found[0]?.hasBefore ?? false,
    hasAfter: found.at(-1)?.hasAfter ?? false,
  }
}

const headerOf = ({ l }: CompactContactRow): ContactRenderRow => ({ rowType: 'header', qv_stable_key: `h:${l}`, letter: l })
const contactOf = (row: CompactContactRow): ContactRenderRow => ({ rowType: 'contact', qv_stable_key: `c:${row.l}:${row.u}`, ...expandRow(row) })

type MergeMode = 'prepend' | 'append' | 'replace'

/** Adds a page to those of the segment. If that exceeds the limits, removes pages at the opposite end. */
export function mergeContactPageKeys(pageKeys: string[], newKey: string, mode: MergeMode, pages: Pages, { maxPages = 0, maxContacts = 0 } = {}): string[] {
  const page = pages.get(newKey)
  if (!page)
    throw new ContactsValidationError('missing_contact_page')
  const isSameList = (key: string) => pages.get(key)?.uid === page.uid && pages.get(key)?.revision === page.revision
  const others = [...new Set(pageKeys)].filter(key => key !== newKey && isSameList(key))
  const keys = mode === 'prepend' ? [newKey, ...others] : mode === 'append' ? [...others, newKey] : [newKey]

  const contacts = () => new Set(keys.flatMap(key => pages.get(key)!.rows.map(row => row.u))).size
  while (keys.length > (maxPages || CONTACTS_MAX_SEGMENT_PAGES) || (keys.length > 1 && contacts() > (maxContacts || CONTACTS_MAX_SEGMENT_CONTACTS))) {
    if (mode === 'prepend')
      keys.pop()
    else
      keys.shift()
  }
  return keys
}

/** The letter before or after another one; empty if there is none. */
export function adjacentBucket(buckets: ContactsBucket[], letter: string, direction: 'before' | 'after'): string {
  const index = buckets.findIndex(({ l }) => l === normalizeContactLetter(letter))
  return index < 0 ? '' : buckets[index + (direction === 'before' ? -1 : 1)]?.l ?? ''
}

/** Returns an empty string if the first page of the letter isn't loaded. */
export function firstPageKeyForLetter(pages: Pages, uid: number, revision: string, letter: string): string {
  const key = contactPageKey(uid, revision, letter)
  return pages.has(key) ? key : ''
}

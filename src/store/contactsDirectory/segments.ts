import { type CompactContactRow, expandRow, sortCompact } from '@/shared/contactsCompact'
import { contactPageKey, ContactsValidationError, normalizeContactLetter } from './format'
import type { ContactPage, ContactRenderRow, ContactsBucket, ContactsSegment } from './contactsDirectory.dto'

/* Never more than a few neighbouring pages are shown as a list, however many friends there are. */

export const CONTACTS_MAX_SEGMENT_PAGES = 4
export const CONTACTS_MAX_SEGMENT_CONTACTS = 1500

type Pages = ReadonlyMap<string, ContactPage>

/** The pages' friends, each once and in order, with a heading before each letter. */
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

/** The pages to show once another one has come: what is too much goes at the end away from it. */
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

/** The letter next to another one, empty when that is the last. */
export function adjacentBucket(buckets: ContactsBucket[], letter: string, direction: 'before' | 'after'): string {
  const place = buckets.findIndex(({ l }) => l === normalizeContactLetter(letter))
  return place < 0 ? '' : buckets[place + (direction === 'before' ? -1 : 1)]?.l ?? ''
}

/** Empty when the letter's first rows aren't there. */
export function firstPageKeyForLetter(pages: Pages, uid: number, revision: string, letter: string): string {
  const key = contactPageKey(uid, revision, letter)
  return pages.has(key) ? key : ''
}

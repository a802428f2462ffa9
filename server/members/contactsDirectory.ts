/*
 * Serves a long list of friends in parts. The manifest gives the revision, the counts by letter
 * and the first rows; further windows must name that revision and are refused once the list has
 * changed, so that a phone never joins rows of two versions. Both ways build their rows in the
 * same function, which picks the uids of the window first and then loads full rows for those
 * alone.
 */
import { createHash } from 'node:crypto'
import { inArray } from 'drizzle-orm'
import type { ContactsManifest, ContactsRefusal, ContactsWindow } from '../../src/store/contactsDirectory/contactsDirectory.dto'
import type { Data } from '../base/database'
import { friendships } from '../data/relations'
import { compactRow, contactsVersion, countsByLetter, friendsOf, uidsOfLetter } from './contacts'

/*
 * The list of friends for phones that load only parts of it: a manifest with the count of each letter, and windows of
 * rows within a letter.
 */

const PAGE_SIZE = 200
const MAX_ROWS = 500

interface WindowQuery {
  letter: string
  limit: number
  /** uid after which the rows begin, 0 for the first rows of the letter */
  after: number
  /** uid before which the rows end, 0 for none */
  before: number
}

const revisionOf = (data: Data, uid: number) => String(contactsVersion(data, uid))

export function manifestFor(data: Data, uid: number, known: string): ContactsManifest {
  const revision = revisionOf(data, uid)
  if (known === revision)
    return { ok: true, stale: false, unchanged: true, revision }
  const letters = countsByLetter(data, uid)
  // Undefined without friends; the manifest then has total 0 and no first window.
  const first = letters[0]?.letter
  return {
    ok: true,
    stale: false,
    unchanged: false,
    revision,
    total: letters.reduce((sum, { count }) => sum + count, 0),
    buckets: letters.map(({ letter, count }) => ({ l: letter, c: count })),
    page_size: PAGE_SIZE,
    max_page_size: MAX_ROWS,
    first_window: first ? windowOf(data, uid, revision, { letter: first, limit: PAGE_SIZE, after: 0, before: 0 }) : null,
  }
}

export function windowFor(data: Data, uid: number, known: string, query: WindowQuery): ContactsWindow | ContactsRefusal {
  const revision = revisionOf(data, uid)
  if (known !== revision)
    return { ok: false, error: 'stale_revision', stale: true }
  return windowOf(data, uid, revision, query)
}

function windowOf(data: Data, uid: number, revision: string, { letter, limit, after, before }: WindowQuery): ContactsWindow {
  const all = uidsOfLetter(data, uid, letter)
  // Both bounds are exclusive, so a phone can pass the last uid it has without getting that row
  // twice.
  const inRange = all.filter(fuid => fuid > after && (!before || fuid < before))
  // A limit of 0 means the default of 200; 900 becomes 500, and -5 becomes 1.
  const most = Math.min(MAX_ROWS, Math.max(1, limit || PAGE_SIZE))
  // With an upper bound the rows nearest to it are wanted: of 2, 5, 8 and 9, before 9 with limit 2
  // gives 5 and 8, not 2 and 5.
  const fuids = before ? inRange.slice(-most) : inRange.slice(0, most)
  // friendsOf sorts by letter and uid, and these friends share a letter, so the rows keep the
  // order of the uids.
  const rows = friendsOf(data, uid, inArray(friendships.fuid, fuids)).all().map(compactRow)
  // In a letter without friends these are 0, like the fallbacks below, so neither direction
  // reports more rows.
  const [first_fuid = 0, last_fuid = 0] = [fuids[0], fuids.at(-1)]
  return {
    ok: true,
    stale: false,
    revision,
    l: letter,
    rows,
    first_fuid,
    last_fuid,
    has_before: first_fuid !== (all[0] ?? 0),
    has_after: last_fuid !== (all.at(-1) ?? 0),
    checksum: createHash('sha256').update(JSON.stringify(rows)).digest('hex'),
  }
}

import { computed, type Ref, shallowRef, watch } from 'vue'
import { type CompactContactRow, type ContactRow, expandRow } from '@/core/contactsCompact'
import { state } from '@/core/state'
import { ContactsValidationError, validateContactsWindow } from './format'
import { type MissingPart, missingParts, type SparseGroup } from './missingParts'
import { contactPageKey, readPage, writePage } from './persistentCache'
import type { ContactsSummary } from './record'
import { ask, note } from './requests'
import type { ContactsRequestScheduler } from './scheduler'

/** rows beyond either edge of the screen that are there before anybody sees them */
const near = 320
/** some eight megabytes */
const mostPages = 160

interface Page {
  letter: string
  /** place of the first row under its letter */
  start: number
  rows: ContactRow[]
}

interface Surroundings {
  summary: Ref<ContactsSummary>
  scheduler: ContactsRequestScheduler
  /** While it is set, rows come from the phone only. */
  failed: Ref<boolean>
  /** The server has another version of the list. */
  outdated: () => void
}

/** Brings the rows near those in sight, from the phone or the server. */
export function useRows({ summary, scheduler, failed, outdated }: Surroundings) {
  /** oldest first */
  const pages = shallowRef<Page[]>([])
  /** places in the whole list; nothing while nobody looks */
  const inSight = shallowRef<{ from: number, to: number }>()

  const groups = computed(() => summary.value.buckets.map(({ l: letter, c: count }): SparseGroup => {
    const list = new Array<ContactRow | undefined>(count).fill(undefined)
    for (const page of pages.value) {
      if (page.letter === letter)
        list.splice(page.start, page.rows.length, ...page.rows)
    }
    return { letter, list }
  }))

  function missing(beyond = 0): MissingPart[] {
    if (!inSight.value)
      return []
    const { from, to } = inSight.value
    return missingParts(groups.value, from - beyond, to + beyond, summary.value.page_size)
  }

  const pageOf = ({ letter, cursor }: MissingPart) => ({ uid: state.userinfo.uid, revision: summary.value.revision, letter, cursor })

  /** What is in sight comes first; what would no longer be seen needn't come at all. */
  watch([groups, inSight, failed], () => {
    const [urgent, soon] = [missing(), missing(near)]
    if (placeStored(urgent))
      return
    const wanted = new Map([...soon, ...urgent].map(part => [contactPageKey(pageOf(part)), part]))
    cancel(key => !wanted.has(key))
    for (const [key, part] of wanted) {
      const lane = urgent.includes(part) ? 'critical' : 'prefetch'
      scheduler.schedule({ key, lane, run: signal => load(part, signal) }).catch(note)
    }
  })

  /** What the phone has needn't wait for its turn among the requests. Whatever else is missing is seen to once it stands. */
  function placeStored(parts: MissingPart[]): boolean {
    for (const part of parts) {
      const stored = readPage(pageOf(part))
      if (stored) {
        place(part, stored)
        return true
      }
    }
    return false
  }

  /** The scheduler has other requests, too. */
  function cancel(isUnwanted: (key: string) => boolean) {
    scheduler.cancel(key => key.includes(':') && isUnwanted(key))
  }

  async function load(part: MissingPart, signal: AbortSignal) {
    try {
      const rows = await fetchRows(part, signal)
      if (rows && !signal.aborted)
        place(part, rows)
    }
    catch (error) {
      note(error)
      if (signal.aborted)
        return
      if (error instanceof ContactsValidationError && error.stale)
        outdated()
      else if (missing().length)
        failed.value = true
    }
  }

  async function fetchRows(part: MissingPart, signal: AbortSignal): Promise<CompactContactRow[] | undefined> {
    const page = pageOf(part)
    const stored = readPage(page)
    if (stored || failed.value)
      return stored
    const { revision, letter, cursor } = page
    const [side, fuid] = cursor.split(':')
    const limit = fuid ? summary.value.max_page_size : summary.value.page_size
    const reply = await ask('window', { revision, letter, limit, [side === 'b' ? 'before_fuid' : 'after_fuid']: fuid }, signal)
    const { rows } = validateContactsWindow(reply, { revision, letter, maxRows: limit })
    void writePage(page, rows)
    return rows
  }

  function place({ letter, start, end = 0 }: MissingPart, rows: CompactContactRow[]) {
    const first = start ?? end - rows.length
    const count = summary.value.buckets.find(({ l }) => l === letter)?.c ?? 0
    if (!rows.length || first < 0 || first + rows.length > count)
      throw new ContactsValidationError('contacts_total_mismatch')
    pages.value = [...pages.value.slice(1 - mostPages), { letter, start: first, rows: rows.map(expandRow) }]
  }

  /** Another list takes this one's place. */
  function clear() {
    cancel(() => true)
    pages.value = []
  }

  return { groups, inSight, clear }
}

import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { CallFailed } from '@/core/callFailed'
import { type ContactRow, expandRow } from '@/core/contactsCompact'
import { state } from '@/core/state'
import { ContactsValidationError, validateContactsManifest, validateContactsWindow } from './contactsDirectory/format'
import { type MissingPart, missingParts, type SparseGroup } from './contactsDirectory/missingParts'
import { contactPageKey, dropOtherRevisions, readManifest, readPage, writeManifest, writePage } from './contactsDirectory/persistentCache'
import type { ContactsManifest, ContactsSummary } from './contactsDirectory/record'
import { ask } from './contactsDirectory/requests'
import { ContactsRequestCancelledError, ContactsRequestScheduler } from './contactsDirectory/scheduler'
import { followMemberCopy } from './memberCopy'
import '.'

/** rows beyond either edge of the screen that are there before anybody sees them */
const near = 320
/** some eight megabytes */
const mostPages = 160
const manifestKey = 'manifest'

interface Page {
  letter: string
  /** place of the first row under its letter */
  start: number
  rows: ContactRow[]
}

const emptySummary: ContactsSummary = { revision: '', total: 0, buckets: [], page_size: 200, max_page_size: 500 }

/**
 * The friends of the member who is signed in, when they are too many for one list: how many there are under each
 * letter, and the rows near those in sight.
 */
export const useContactsDirectory = defineStore('contactsDirectory', () => {
  const scheduler = new ContactsRequestScheduler()
  const summary = shallowRef(emptySummary)
  /** the parts that are here, oldest first */
  const pages = shallowRef<Page[]>([])
  /** places in the whole list; nothing while nobody looks */
  const inSight = shallowRef<{ from: number, to: number }>()
  /** where this version opens: where the member was last time, or at the first letter */
  const firstLetter = ref('')
  /** where the member is */
  const activeLetter = ref('')
  const revision = computed(() => summary.value.revision)
  const ready = computed(() => revision.value !== '')
  const total = computed(() => summary.value.total)
  const groups = computed(() => summary.value.buckets.map(({ l: letter, c: count }): SparseGroup => {
    const list = new Array<ContactRow | undefined>(count).fill(undefined)
    for (const page of pages.value) {
      if (page.letter === letter)
        list.splice(page.start, page.rows.length, ...page.rows)
    }
    return { letter, list }
  }))

  const { failed, isCurrent, refresh, invalidate } = followMemberCopy({
    clear() {
      scheduler.cancel(() => true)
      start(emptySummary, '')
    },

    restore(uid) {
      const stored = ready.value ? undefined : readManifest(uid)
      if (stored)
        start(stored, stored.activeLetter)
    },

    async ask() {
      const known_revision = summary.value.revision || undefined
      try {
        const manifest = await scheduler.schedule({
          key: manifestKey,
          lane: 'critical',
          run: async signal => validateContactsManifest(await ask('manifest', { known_revision }, signal), known_revision),
        })
        return () => take(manifest)
      }
      catch (error) {
        return note(error)
      }
    },
  })

  function start({ revision, total, buckets, page_size, max_page_size }: ContactsSummary, letter: string) {
    summary.value = { revision, total, buckets, page_size, max_page_size }
    pages.value = []
    firstLetter.value = activeLetter.value = letter
  }

  function take(manifest: ContactsManifest) {
    if (manifest.unchanged)
      return
    const { revision, buckets, first_window: first } = manifest
    const { uid } = state.userinfo
    scheduler.cancel(key => key !== manifestKey)
    start(manifest, buckets[0]?.l ?? '')
    dropOtherRevisions(uid, revision)
    keepPlace()
    if (first) {
      void writePage({ uid, revision, letter: first.l, cursor: 'i' }, first.rows)
      pages.value = [{ letter: first.l, start: 0, rows: first.rows.map(expandRow) }]
    }
  }

  function keepPlace() {
    void writeManifest(state.userinfo.uid, { ...summary.value, activeLetter: activeLetter.value })
  }

  /** To be told whenever the list has moved. */
  function look(from: number, to: number) {
    inSight.value = { from, to }
    let end = 0
    const letter = summary.value.buckets.find(({ c }) => from < (end += c))?.l
    if (letter && letter !== activeLetter.value) {
      activeLetter.value = letter
      keepPlace()
    }
  }

  function lookAway() {
    inSight.value = undefined
  }

  const missing = (beyond = 0) => {
    const { from, to } = inSight.value ?? { from: 0, to: 0 }
    return to ? missingParts(groups.value, from - beyond, to + beyond, summary.value.page_size) : []
  }

  /** What is in sight comes first; what would no longer be seen needn't come at all. */
  watch([groups, inSight, failed], () => {
    const { uid } = state.userinfo
    const { revision } = summary.value
    const keyOf = ({ letter, cursor }: MissingPart) => contactPageKey({ uid, revision, letter, cursor })
    const [urgent, soon] = [missing(), missing(near)]
    const wanted = [...urgent, ...soon].map(keyOf)
    scheduler.cancel(key => key !== manifestKey && !wanted.includes(key))
    for (const part of [...urgent, ...soon]) {
      const lane = urgent.includes(part) ? 'critical' : 'prefetch'
      scheduler.schedule({ key: keyOf(part), lane, run: signal => load(part, signal) }).catch(note)
    }
  })

  async function load(part: MissingPart, signal: AbortSignal) {
    try {
      const rows = await fetchRows(part, signal)
      if (rows && !signal.aborted)
        place(part, rows.map(expandRow))
    }
    catch (error) {
      note(error)
      if (signal.aborted)
        return
      if (error instanceof ContactsValidationError && error.stale) {
        invalidate()
        void refresh()
      }
      else if (missing().length) {
        failed.value = true
      }
    }
  }

  function place({ letter, start, end = 0 }: MissingPart, rows: ContactRow[]) {
    const first = start ?? end - rows.length
    const count = summary.value.buckets.find(({ l }) => l === letter)?.c ?? 0
    if (!rows.length || first < 0 || first + rows.length > count)
      throw new ContactsValidationError('contacts_total_mismatch')
    pages.value = [...pages.value.slice(1 - mostPages), { letter, start: first, rows }]
  }

  /** From the phone if it has them; after a failure, only from there until somebody tries again. */
  async function fetchRows({ letter, cursor }: MissingPart, signal: AbortSignal) {
    const { revision, page_size, max_page_size } = summary.value
    const id = { uid: state.userinfo.uid, revision, letter, cursor }
    const stored = readPage(id)
    if (stored || failed.value)
      return stored
    const [side, fuid] = cursor.split(':')
    const limit = fuid ? max_page_size : page_size
    const reply = await ask('window', { revision, letter, limit, [side === 'b' ? 'before_fuid' : 'after_fuid']: fuid }, signal)
    const { rows } = validateContactsWindow(reply, { revision, letter, maxRows: limit })
    void writePage(id, rows)
    return rows
  }

  function retry() {
    failed.value = false
    return refresh()
  }

  return { groups, total, revision, ready, firstLetter, failed, isCurrent, refresh, invalidate, retry, look, lookAway }
})

function note(error: unknown): undefined {
  if (error instanceof ContactsValidationError)
    console.warn('The server\'s contact directory can\'t be used:', error.code)
  else if (!(error instanceof CallFailed || error instanceof ContactsRequestCancelledError))
    throw error
}

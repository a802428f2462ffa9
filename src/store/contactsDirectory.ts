import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { state } from '@/core/state'
import { validateContactsManifest } from './contactsDirectory/format'
import { dropOtherRevisions, readManifest, writeManifest, writePage } from './contactsDirectory/persistentCache'
import type { ContactsManifest, ContactsSummary } from './contactsDirectory/record'
import { ask, note } from './contactsDirectory/requests'
import { ContactsRequestScheduler } from './contactsDirectory/scheduler'
import { useRows } from './contactsDirectory/useRows'
import { followMemberCopy } from './memberCopy'
import '.'

const emptySummary: ContactsSummary = { revision: '', total: 0, buckets: [], page_size: 200, max_page_size: 500 }

/**
 * The friends of the member who is signed in, when they are too many for one list: how many there are under each
 * letter, and the rows near those in sight.
 */
export const useContactsDirectory = defineStore('contactsDirectory', () => {
  const scheduler = new ContactsRequestScheduler()
  const summary = shallowRef(emptySummary)
  const revision = computed(() => summary.value.revision)
  const ready = computed(() => revision.value !== '')
  const total = computed(() => summary.value.total)
  /** where this version opens: where the member was last time, or at the first letter */
  const firstLetter = ref('')
  let activeLetter = ''

  const { failed, isCurrent, refresh, invalidate } = followMemberCopy({
    clear() {
      scheduler.cancel(() => true)
      start(emptySummary)
    },

    restore(uid) {
      const stored = ready.value ? undefined : readManifest(uid)
      if (stored)
        start(stored, stored.activeLetter)
    },

    async ask() {
      const known_revision = revision.value || undefined
      try {
        const manifest = await scheduler.schedule({
          key: 'manifest',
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

  const rows = useRows({
    summary,
    scheduler,
    failed,
    outdated() {
      invalidate()
      void refresh()
    },
  })

  function start({ revision, total, buckets, page_size, max_page_size }: ContactsSummary, letter = buckets[0]?.l ?? '') {
    rows.clear()
    summary.value = { revision, total, buckets, page_size, max_page_size }
    firstLetter.value = activeLetter = letter
  }

  function take(manifest: ContactsManifest) {
    if (manifest.unchanged)
      return
    const { uid } = state.userinfo
    const { revision, first_window: first } = manifest
    dropOtherRevisions(uid, revision)
    // The list finds them there as soon as it looks.
    if (first)
      void writePage({ uid, revision, letter: first.l, cursor: 'i' }, first.rows)
    start(manifest)
    keepPlace()
  }

  function keepPlace() {
    void writeManifest(state.userinfo.uid, { ...summary.value, activeLetter })
  }

  /** To be told whenever the list has moved: which of all rows are in sight. */
  function look(from: number, to: number) {
    rows.inSight.value = { from, to }
    let end = 0
    const letter = summary.value.buckets.find(({ c }) => from < (end += c))?.l
    if (letter && letter !== activeLetter) {
      activeLetter = letter
      keepPlace()
    }
  }

  function lookAway() {
    rows.inSight.value = undefined
  }

  function retry() {
    failed.value = false
    return refresh()
  }

  return { groups: rows.groups, total, revision, ready, firstLetter, failed, isCurrent, refresh, invalidate, retry, look, lookAway }
})

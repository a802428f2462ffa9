import { computed, watch, watchEffect } from 'vue'
import { useLoadAllPages } from '@/composables/useLoadAllPages'
import { usePagedList } from '@/composables/usePagedList'
import { core } from '@/core'
import type { ContactRow } from '@/shared/contactsCompact'
import { useContactsStore } from '@/store/contacts'
import { regroupByLetter } from '@/utils/members/contactLetters'
import type { ContactsPageReply } from './contacts.dto'

/** The first page is small, so that it shows quickly. */
const pageSizes = { first: 50, next: 200 }
const MAX_PAGES = 200
/** ms between two pages */
const PAGE_INTERVAL = 250

/**
 * The rows of the contact list: the complete list, or single pages while the phone doesn't have it yet. While the
 * complete list is loading, only the first page is requested.
 */
export function useContactsList(inSight: () => boolean) {
  const contacts = useContactsStore()
  let pagedTotal = 0
  let received = 0
  let pagedLetters: string[] | undefined

  const pages = usePagedList<ContactRow>({
    async fetch(page) {
      const reply = await core.ask<ContactsPageReply>('friend/contacts_page', { page, pagesize: page === 1 ? pageSizes.first : pageSizes.next }, { quiet: true })
      if (!reply)
        return
      pagedTotal = reply.total
      pagedLetters = reply.letters
      received += reply.list.length
      return { rows: reply.list, more: page < MAX_PAGES && received < pagedTotal }
    },
    key: row => row.fuid,
  })

  watchEffect(() => {
    if (contacts.missing && inSight() && !pages.rows.value.length && !pages.failed.value)
      void pages.loadMore()
  })
  useLoadAllPages(pages, { pause: PAGE_INTERVAL, wanted: () => contacts.missing && contacts.failed && inSight() })

  function retry() {
    void contacts.refresh()
    if (contacts.missing)
      void pages.loadMore()
  }

  watch(inSight, (isShown) => {
    if (isShown && failed.value)
      retry()
  })

  // Not every server sorts the friends by letter.
  const groups = computed(() => regroupByLetter(contacts.known ? contacts.groups : [{ letter: '', list: pages.rows.value }]))
  const total = computed(() => contacts.known ? contacts.total : Math.max(pagedTotal, pages.rows.value.length))
  const loaded = computed(() => groups.value.reduce((sum, { list }) => sum + list.length, 0))
  const allLoaded = computed(() => contacts.known ? !contacts.truncated : pages.finished.value)
  /** The letters of the complete list, so that the index bar doesn't grow with each page. */
  const letters = computed(() => contacts.known || !pages.rows.value.length ? undefined : pagedLetters)
  const failed = computed(() => !contacts.known && contacts.failed && pages.failed.value)
  return { groups, total, letters, loaded, allLoaded, failed, retry }
}

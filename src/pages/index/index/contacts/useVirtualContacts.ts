/*
 * Passes the requests of a virtual list on to the contacts directory and measures how both
 * perform. A request for more rows carries a token, which goes back to the list when the directory
 * has finished. The list reports its metrics through `recordVirtualContactsMetrics`; together with
 * the visibility of its element, they decide when an opening of the contacts counts as complete.
 */
import { useElementVisibility } from '@vueuse/core'
import { storeToRefs } from 'pinia'
import { computed, nextTick, type Ref, shallowRef, watch } from 'vue'
import { onShow } from '@/platform/pages'
import { useContactsDirectory } from '@/store/contactsDirectory'
import type { ContactsListMetrics } from './virtualList/metrics'
import type { Edge } from './virtualList/useEdgeRequests'

interface VirtualList {
  $el: HTMLElement
  completeEdgeRequest: (edge: Edge, requestToken: number) => boolean
}

interface EdgeRequest {
  requestToken: number
}

/** Connects the directory with the list that shows it. */
export function useVirtualContacts(inSight: () => boolean, list: Readonly<Ref<VirtualList | null>>) {
  const contactsDirectoryState = useContactsDirectory()
  const { isReady, canLoadBefore, canLoadAfter } = storeToRefs(contactsDirectoryState)
  const contactsDirectoryLoading = computed(() => contactsDirectoryState.loadingManifest || contactsDirectoryState.loadingWindow)

  async function dispatchVirtualContactsEdge(edge: Edge, requestToken: number) {
    try {
      await (edge === 'before' ? contactsDirectoryState.loadBefore() : contactsDirectoryState.loadAfter())
    }
    finally {
      // Runs after a failure too, so that the list learns that its request has ended. The list may
      // be unmounted by then, hence the `?.`.
      list.value?.completeEdgeRequest(edge, requestToken)
    }
  }

  function selectVirtualContactLetter(letter: string) {
    void contactsDirectoryState.selectLetter({ letter })
  }

  function refreshVirtualContacts() {
    // A letter that is still pending is selected again instead of a plain refresh, so that the
    // member's choice isn't dropped.
    const letter = contactsDirectoryState.pendingLetter
    void (letter ? contactsDirectoryState.selectLetter({ letter }) : contactsDirectoryState.refresh())
  }

  return {
    contactsDirectoryState,
    contactsDirectoryLoading,
    contactsDirectoryReady: isReady,
    contactsDirectoryCanLoadBefore: canLoadBefore,
    contactsDirectoryCanLoadAfter: canLoadAfter,
    selectVirtualContactLetter,
    loadVirtualContactsBefore: ({ requestToken }: EdgeRequest) => dispatchVirtualContactsEdge('before', requestToken),
    loadVirtualContactsAfter: ({ requestToken }: EdgeRequest) => dispatchVirtualContactsEdge('after', requestToken),
    refreshVirtualContacts,
    ...useVirtualContactsMetrics(inSight, list),
  }
}

/** Metrics of the list and the directory, for monitoring. */
function useVirtualContactsMetrics(inSight: () => boolean, list: Readonly<Ref<VirtualList | null>>) {
  const directory = useContactsDirectory()
  const listMetrics = shallowRef<ContactsListMetrics>()
  const contactsVirtualMetrics = computed(() => {
    const runtime = directory.runtimeMetrics()
    const list = listMetrics.value
    // Undefined until the list has reported once. Where both have a metric of the same name, the
    // directory's value wins. With 2 failed requests, 1 rejected patch and 1 edge timeout,
    // `errorCount` is 4.
    return list && { ...list, ...runtime, errorCount: runtime.failedRequestCount + list.patchRejectedCount + list.edgeTimeoutCount }
  })
  /** How long it took until friends appeared, for the last time that the contacts were opened. */
  const contactsVirtualEntryMetric = shallowRef<ReturnType<typeof entryMetric>>()
  // The opening that is being measured. It is undefined while the contacts are hidden and once the
  // measurement is done, so an opening is measured at most once.
  let entry: { startedAt: number, reason: string, cacheRestored: boolean } | undefined
  /** The transition between the tabs has ended: the list is fully visible. */
  const animationFinished = useElementVisibility(() => list.value?.$el, { threshold: 0.99 })

  /** "onShow" if the page was shown again with the contacts open, "entry" if the member switched to them */
  let reason = 'entry'
  onShow(async () => {
    // Holds for one tick only, so that a later switch between the tabs counts as "entry" again.
    reason = 'onShow'
    await nextTick()
    reason = 'entry'
  })
  watch(inSight, (isShown) => {
    // Reason and cache state are recorded at the start, since both can change before the rows
    // appear. Hiding the contacts discards an unfinished measurement.
    entry = isShown ? { startedAt: Date.now(), reason, cacheRestored: directory.cacheRestored } : undefined
  }, { immediate: true })

  function entryMetric({ startedAt, reason, cacheRestored }: NonNullable<typeof entry>, { activeLetter, generation, rows, mountedRows, estimatedNodeCount }: ContactsListMetrics) {
    const completedAt = Date.now()
    return { durationMs: completedAt - startedAt, startedAt, completedAt, reason, cacheRestored, activeLetter, generation, rows, mountedRows, estimatedNodeCount }
  }

  function completeVirtualContactsEntryMeasure() {
    const metrics = listMetrics.value
    // The end of the transition and the report of mounted rows can come in either order, so both
    // events call this function, and it waits until both conditions hold.
    if (!entry || !animationFinished.value || !metrics?.mountedRows)
      return
    contactsVirtualEntryMetric.value = entryMetric(entry, metrics)
    entry = undefined
  }
  watch(animationFinished, completeVirtualContactsEntryMeasure)

  function recordVirtualContactsMetrics(metrics: ContactsListMetrics) {
    listMetrics.value = metrics
    completeVirtualContactsEntryMeasure()
  }

  return { recordVirtualContactsMetrics, contactsVirtualMetrics, contactsVirtualEntryMetric }
}

import { computed, type Ref, shallowRef, watch } from 'vue'
import { useContactsDirectory } from '@/store/contactsDirectory'
import type { ContactsListMetrics } from './virtualList/useListMetrics'
import type { Edge } from './virtualList/useEdgeRequests'

interface VirtualList {
  completeEdgeRequest: (edge: Edge, requestToken: number) => boolean
}

/** What the directory does for the list that shows it. */
export function useVirtualContacts(inSight: () => boolean, list: Readonly<Ref<VirtualList | null>>) {
  const directory = useContactsDirectory()
  const listMetrics = shallowRef<ContactsListMetrics>()
  /** How the list and the directory do. */
  const contactsVirtualMetrics = computed(() => {
    const runtime = directory.runtimeMetrics()
    const list = listMetrics.value
    return list && { ...list, ...runtime, errorCount: runtime.failedRequestCount + list.patchRejectedCount + list.edgeTimeoutCount }
  })
  /** How long it took lately until friends showed. */
  const contactsVirtualEntryMetric = shallowRef<ReturnType<typeof entryMetric>>()
  let entry: { startedAt: number, cacheRestored: boolean } | undefined

  watch(inSight, (isShown) => {
    entry = isShown ? { startedAt: Date.now(), cacheRestored: directory.cacheRestored } : undefined
  }, { immediate: true })

  async function load(edge: Edge, requestToken: number) {
    try {
      await (edge === 'before' ? directory.loadBefore() : directory.loadAfter())
    }
    finally {
      list.value?.completeEdgeRequest(edge, requestToken)
    }
  }

  function refreshVirtualContacts() {
    const letter = directory.pendingLetter
    void (letter ? directory.selectLetter({ letter }) : directory.refresh())
  }

  function entryMetric({ startedAt, cacheRestored }: NonNullable<typeof entry>, { activeLetter, generation, rows, mountedRows, estimatedNodeCount }: ContactsListMetrics) {
    const completedAt = Date.now()
    return { durationMs: completedAt - startedAt, startedAt, completedAt, cacheRestored, activeLetter, generation, rows, mountedRows, estimatedNodeCount }
  }

  function recordVirtualContactsMetrics(metrics: ContactsListMetrics) {
    listMetrics.value = metrics
    if (!entry || !metrics.mountedRows)
      return
    contactsVirtualEntryMetric.value = entryMetric(entry, metrics)
    entry = undefined
  }

  return { directory, load, refreshVirtualContacts, recordVirtualContactsMetrics, contactsVirtualMetrics, contactsVirtualEntryMetric }
}

import { computed, onScopeDispose, ref, type Ref, shallowRef, watch } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { useEvent } from '@/platform/events'
import { onHide, onShow } from '@/platform/pages'
import { useContactsStore } from '@/store/contacts'

/** ms before the contacts are preloaded, because the home page has more urgent requests when it opens */
const PRELOAD_DELAY = 1800

/** A source of the contacts that the home page shows. */
export interface FriendsSource {
  /** The contacts have become visible, or hidden. */
  enter: (reason: string) => void
  leave?: () => void
  /** The contacts may be opened soon. */
  preload: () => void
  change: (reason: string) => void
  /** The phone was offline and may have missed changes, such as new names. */
  reconnect: () => void
  unload?: () => void
}

let homes = 0

/**
 * Loads the contacts before the member opens them, and keeps them up to date while they are visible. Returns whether
 * they are visible. With `paged` they come from the directory, whose code is loaded on demand.
 */
export function useContactsSync(inited: Ref<boolean>, navkey: Ref<string>, paged: Ref<boolean>) {
  const lifecycleOwner = `contacts-index-${++homes}`
  const list = useContactsStore()
  const refresh = () => void list.refresh()
  const wholeList: FriendsSource = {
    enter: () => list.isCurrent || refresh(),
    preload: refresh,
    change() {
      list.invalidate()
      if (inSight.value)
        refresh()
    },
    reconnect: refresh,
  }
  /** undefined while the code of the directory is loading */
  const source = shallowRef<FriendsSource>()
  const pageShown = ref(true)
  const inSight = computed(() => pageShown.value && navkey.value === 'contacts')
  let reason = 'entry'

  watch(paged, async (isPaged) => {
    source.value?.leave?.()
    source.value = isPaged ? undefined : wholeList
    const directory = isPaged && await import('./directorySource').catch(() => undefined)
    if (directory && paged.value)
      source.value = directory.directorySource(lifecycleOwner)
  }, { immediate: true })
  onScopeDispose(() => source.value?.unload?.())

  const preload = useDelay(() => {
    if (inited.value && !inSight.value)
      source.value?.preload()
  }, PRELOAD_DELAY)

  onShow(() => {
    reason = navkey.value === 'contacts' ? 'onShow' : 'entry'
    pageShown.value = true
    preload.restart()
  })
  onHide(() => {
    pageShown.value = false
    preload.cancel()
  })
  watch([inited, navkey], preload.restart)

  watch([inSight, source], () => {
    if (inSight.value)
      source.value?.enter(reason)
    else
      source.value?.leave?.()
    reason = 'entry'
  }, { immediate: true })

  function changed(reason = 'friend-change') {
    // The list that isn't in use may be needed again, so mark it as outdated.
    if (source.value !== wholeList)
      list.invalidate()
    source.value?.change(reason)
    preload.restart()
  }
  useEvent('SyncFriendList', change => changed(change && 'reason' in change ? change.reason : undefined))
  useEvent('ContactStatusUpdated', () => changed('contact-status'))

  useEvent('QamSocketConnect', () => {
    if (inSight.value)
      source.value?.reconnect()
    else
      preload.restart()
  })

  return inSight
}

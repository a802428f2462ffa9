import { computed, onScopeDispose, ref, type Ref, shallowRef, watch } from 'vue'
import { useEvent } from '@/platform/events'
import { onHide, onShow } from '@/platform/pages'
import { useContactsStore } from '@/store/contacts'
import { useDelay } from '@/composables/useDelay'

/** Opening the home page has more urgent things to ask for. */
const patience = 1800

/** Where the friends that the contacts show come from. */
export interface FriendsSource {
  /** They come into sight, or go out of it. */
  enter: (reason: string) => void
  leave?: () => void
  /** They may soon be wanted. */
  preload: () => void
  change: (reason: string) => void
  /** The phone was cut off, and nobody tells it later who took another name meanwhile. */
  reconnect: () => void
  unload?: () => void
}

let homes = 0

/**
 * Keeps the friends at hand before the contacts are opened, and current while they are in sight, which it tells.
 * With `paged` they are in the directory, whose code isn't loaded otherwise.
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
  /** nothing while code loads */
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
  }, patience)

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
    // The other one may be switched on again, and must not think that it knows.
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

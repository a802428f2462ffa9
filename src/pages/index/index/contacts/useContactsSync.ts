import { computed, ref, type Ref, shallowRef, watch } from 'vue'
import { useEvent } from '@/platform/events'
import { onHide, onShow } from '@/platform/pages'
import { useContactsStore } from '@/store/contacts'
import { useDelay } from '@/utils/useDelay'

/** Opening the home page has more urgent things to ask for. */
const patience = 1800

/**
 * Keeps the friends at hand before the contacts are opened, and current while they are in sight, which it tells.
 * With `paged` they are in the directory, whose code isn't loaded otherwise.
 */
export function useContactsSync(inited: Ref<boolean>, navkey: Ref<string>, paged: Ref<boolean>) {
  const list = useContactsStore()
  /** nothing while code loads */
  const contacts = shallowRef<Pick<typeof list, 'isCurrent' | 'refresh' | 'invalidate'>>()
  const pageShown = ref(true)
  const inSight = computed(() => pageShown.value && navkey.value === 'contacts')

  watch(paged, async (isPaged) => {
    contacts.value = isPaged ? undefined : list
    const directory = isPaged && await import('@/store/contactsDirectory').catch(() => undefined)
    if (directory && paged.value)
      contacts.value = directory.useContactsDirectory()
  }, { immediate: true })

  const preload = useDelay(() => {
    if (inited.value && !inSight.value)
      void contacts.value?.refresh()
  }, patience)

  onShow(() => {
    pageShown.value = true
    preload.restart()
  })
  onHide(() => {
    pageShown.value = false
    preload.cancel()
  })
  watch([inited, navkey], preload.restart)

  function follow() {
    if (inSight.value && contacts.value?.isCurrent === false)
      void contacts.value.refresh()
  }
  watch([inSight, contacts], follow, { immediate: true })

  function changed() {
    // The other one may be switched on again, and must not think that it knows.
    new Set([list, contacts.value]).forEach(each => each?.invalidate())
    follow()
    preload.restart()
  }
  useEvent('SyncFriendList', changed)
  useEvent('ContactStatusUpdated', changed)

  // Nobody tells a phone later who took another name while it was cut off.
  useEvent('QamSocketConnect', () => {
    if (inSight.value)
      void contacts.value?.refresh()
    else
      preload.restart()
  })

  return inSight
}

import { computed, ref, type Ref, watch } from 'vue'
import { useEvent } from '@/platform/events'
import { onHide, onShow } from '@/platform/pages'
import { useContactsStore } from '@/store/contacts'
import { useDelay } from '@/utils/useDelay'

/** Opening the home page has more urgent things to ask for. */
const patience = 1800

/** Keeps the list of friends at hand before the contacts are opened, and current while they are in sight. */
export function useContactsSync(inited: Ref<boolean>, navkey: Ref<string>) {
  const contacts = useContactsStore()
  const pageShown = ref(true)
  const inSight = computed(() => pageShown.value && navkey.value === 'contacts')

  const preload = useDelay(() => {
    if (inited.value && !inSight.value)
      void contacts.refresh()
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
    if (inSight.value && !contacts.isCurrent)
      void contacts.refresh()
  }
  watch(inSight, follow, { immediate: true })

  function changed() {
    contacts.invalidate()
    follow()
    preload.restart()
  }
  useEvent('SyncFriendList', changed)
  useEvent('ContactStatusUpdated', changed)
}

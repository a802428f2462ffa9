import { useContactsDirectory } from '@/store/contactsDirectory'
import { useRootStore } from '@/store/root'
import type { FriendsSource } from './useContactsSync'

// This module contains everything for the directory, so that it is only loaded for members who have one.
export { default as ContactsDirectory } from './ContactsDirectory.vue'

/** The directory as a source for `useContactsSync`. `lifecycleOwner` identifies the home page. */
export function directorySource(lifecycleOwner: string): FriendsSource {
  const directory = useContactsDirectory()
  const store = useRootStore()

  return {
    enter(reason) {
      const opening = { uid: store.userId, reason, lifecycleOwner }
      void (reason === 'onShow' ? directory.onShow(opening) : directory.enter(opening))
    },
    leave() {
      if (directory.visible)
        directory.hide({ lifecycleOwner })
    },
    preload: () => void directory.bootstrap({ uid: store.userId, visible: false, reason: 'preload' }),
    change: reason => void directory.invalidate({ reason }),
    reconnect: () => void directory.refresh(),
    unload: () => void directory.unload({ lifecycleOwner }),
  }
}

import { useContactsDirectory } from '@/store/contactsDirectory'
import { useRootStore } from '@/store/root'
import type { FriendsSource } from './useContactsSync'

// All of the directory is in one file, which nobody loads who doesn't have it.
export { default as ContactsDirectory } from './ContactsDirectory.vue'

/** What the home page does with the directory. `lifecycleOwner`: which home page it is. */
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

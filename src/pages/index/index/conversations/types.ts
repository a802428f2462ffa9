import type { Ref } from 'vue'
import type { DialogRow } from '@/shared/chat'
import type { HomeRecord } from './conversations.dto'

/** The parts of the home page that the conversation list needs. */
export interface ListHome<T extends HomeRecord> {
  /** The list replaces the record when a count changes, and stores it together with the rows. */
  data: Ref<T>
  /** the main data has arrived from the server, not only from the snapshot */
  inited: Readonly<Ref<boolean>>
  /** the tab with the conversations is shown, and not the contacts in the same tab */
  listShown: Readonly<Ref<boolean>>
  /** Requests the main data unless a request is running. The home page calls `fetch` afterwards. */
  loadMainData: () => unknown
}

/** The home page as stored on the phone: the main data with the first rows. */
export type DialogsSnapshot<T extends HomeRecord = HomeRecord> = T & {
  v: number
  /** ms */
  savedAt: number
  dialogs: DialogRow[]
}

import type { Ref } from 'vue'
import type { DialogRow } from '@/shared/chat'
import type { HomeRecord } from './conversations.dto'

/** The home page, as its conversation list sees it. */
export interface ListHome<T extends HomeRecord> {
  /** The list replaces it as a whole when a count changes, and stores it with its rows. */
  data: Ref<T>
  /** the main data has arrived from the server, not only from the phone */
  inited: Readonly<Ref<boolean>>
  /** the tab with the rows is the current one, and no contacts stand in their place */
  listShown: Readonly<Ref<boolean>>
  /** Asks for the main data, unless that is under way already; `fetch` is to follow it. */
  loadMainData: () => unknown
}

/** What the phone keeps of the home page: its main data with the first rows. */
export type DialogsSnapshot<T extends HomeRecord = HomeRecord> = T & {
  v: number
  /** milliseconds */
  savedAt: number
  dialogs: DialogRow[]
}

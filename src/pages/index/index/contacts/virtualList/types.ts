import type { ContactRenderRow, ContactsBucket } from '@/store/contactsDirectory/contactsDirectory.dto'

/** The segment of the directory that the list displays, and the state of the directory. */
export interface VirtualListProps {
  /** The list is visible. */
  active: boolean
  rows: ContactRenderRow[]
  /** incremented with each change of `rows` */
  generation: number
  revision: string
  total: number
  buckets: ContactsBucket[]
  activeLetter: string
  pendingLetter: string
  /** maximum number of rows in the first page of a letter */
  pageSize: number
  loading: boolean
  ready: boolean
  error: { code: string, message: string } | null
  canLoadBefore: boolean
  canLoadAfter: boolean
}

/** What the list needs of the `LetterList` that renders it. */
export interface Scroller {
  /** the visible part, in px from the first letter */
  inSight: { from: number, to: number }
  /** Updates `inSight` in case the content above the letters has changed its height. */
  measure: () => void
  /** Returns false if the list couldn't scroll there. */
  scrollToY: (top: number) => boolean
  /** Scrolls to a letter. Returns false if the list couldn't scroll there. */
  show: (letter: string) => boolean
}

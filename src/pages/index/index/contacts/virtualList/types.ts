import type { ContactRenderRow, ContactsBucket } from '@/store/contactsDirectory/contactsDirectory.dto'

/** What the list is given: a few pages of the directory, and where they belong. */
export interface VirtualListProps {
  /** The list is on the screen. */
  active: boolean
  rows: ContactRenderRow[]
  /** grows with each change of `rows` */
  generation: number
  revision: string
  total: number
  buckets: ContactsBucket[]
  activeLetter: string
  pendingLetter: string
  /** rows of a letter's first page; the list takes as many as it is given */
  pageSize: number
  loading: boolean
  ready: boolean
  error: { code: string, message: string } | null
  canLoadBefore: boolean
  canLoadAfter: boolean
}

/** What the list can be told, once it is drawn. */
export interface Scroller {
  /** px from the top of the first letter */
  inSight: { from: number, to: number }
  /** Sees to `inSight` where something above the letters may have moved them. */
  measure: () => void
  /** False when the list isn't there then. */
  scrollToY: (top: number) => boolean
  show: (letter: string) => boolean
}

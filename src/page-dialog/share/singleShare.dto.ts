import type { DialogRow } from '@/shared/chat'

/** The reply of "dialog/share". */
export interface ShareReply {
  title: string
  dialogs: DialogRow[]
  /** groups can be chosen too; where it isn't said, it stays as it was */
  groupAvailable?: boolean
}

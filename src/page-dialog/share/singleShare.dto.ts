import type { DialogRow } from '@/shared/chat'

/** The reply of "dialog/share". */
export interface ShareReply {
  title: string
  dialogs: DialogRow[]
  /** groups can be selected as well; absent: unchanged */
  groupAvailable?: boolean
}

import type { DialogRow } from '@/shared/chat'
import type { ForcedStep } from '@/utils/signIn/forcedStep.dto'

/** The server's conversation list. */
export interface DialogsReply extends ForcedStep {
  dialogs?: DialogRow[]
  /** unread messages, without those of muted conversations */
  noreads?: number
}

/** What the conversation list reads and counts in the home page's main data. */
export interface HomeRecord {
  /** friend requests not seen yet */
  newfriends: number
  /** requests to join the member's groups */
  groupapplys: number
  switchs: { mergeContact?: boolean }
}

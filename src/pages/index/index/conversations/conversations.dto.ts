import type { DialogRow } from '@/shared/chat'
import type { ForcedStep } from '@/utils/signIn/forcedStep.dto'

/** The server's conversation list. */
export interface DialogsReply extends ForcedStep {
  dialogs?: DialogRow[]
  /** number of unread messages, without muted conversations */
  noreads?: number
}

/** The part of the home page's main data that the conversation list uses. */
export interface HomeRecord {
  /** number of unseen friend requests */
  newfriends: number
  /** number of requests to join the member's groups */
  groupapplys: number
  switchs: { mergeContact?: boolean }
}

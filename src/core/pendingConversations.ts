export {
  type PendingContext,
  clearPendingConversations,
  conversationKey,
  hasPendingConversations,
  markPendingConversationRead,
  pendingConversationContext,
  pendingConversationLimits,
  pendingConversationStorageKey,
  removePendingConversationByKey,
} from './pending/record'
export { recordPendingConversation } from './pending/recording'
export { covers, linkPendingConversation, reachesMessage, reconcilePendingConversations } from './pending/reconcile'
export type { DialogRow, PendingConversation, PendingRecording } from './pending/types'

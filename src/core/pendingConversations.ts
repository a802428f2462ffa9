export {
  clearPendingConversations,
  hasPendingConversations,
  markPendingConversationRead,
  pendingConversationContext,
  pendingConversationStorageKey,
  removePendingConversationByKey,
  takePendingConversations,
} from './pending/entries'
export { markOf, recordPendingConversation } from './pending/recording'
export { MAX_LIST_LAG, covers, isPinned, lastMessageId, linkPendingConversation, reachesMessage, reconcilePendingConversations } from './pending/reconcile'
export type { MessageMark, PendingRecording } from './pending/types'

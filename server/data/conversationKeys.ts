import { conversationKey } from '../../src/shared/chat'

/** The same key for both members of a private chat, unlike the app's key, which contains the peer. */
export const privateChatKey = (one: number, other: number) => `normal${Math.min(one, other)}-${Math.max(one, other)}`
export const groupChatKey = (gid: number) => conversationKey({ type: 'group', cid: gid })
/** The key of a conversation with notices of the system. */
export const noticeKey = (type: 'wallet_notice' | 'task_notice', uid: number) => `${type}${uid}`

import { conversationKey } from '../../src/shared/chat'

/** Both members of a private chat find it under the same key; the app's own key names the peer. */
export const privateChatKey = (one: number, other: number) => `normal${Math.min(one, other)}-${Math.max(one, other)}`
export const groupChatKey = (gid: number) => conversationKey({ type: 'group', cid: gid })
/** What the system tells a member. */
export const noticeKey = (type: 'wallet_notice' | 'task_notice', uid: number) => `${type}${uid}`

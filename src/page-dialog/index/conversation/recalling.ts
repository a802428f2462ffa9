import { toRaw } from 'vue'
import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { type ChatMessage, type RecallMode, canRecall, kinds } from '@/shared/chat'
import { resolveSelfRole } from '@/shared/groups/memberRules'
import { insertMessages, isUnsent, rowKey, sameId } from './rows'
import type { ConversationRecord } from './types'
import type { Messages } from './useMessages'

/**
 * Whether the member may recall a message as its sender or as a manager; undefined when the message can only be
 * deleted.
 */
export function recallModeOf(message: ChatMessage, { owner, type, data }: ConversationRecord): RecallMode | undefined {
  const { isManager } = resolveSelfRole(type === 'group' ? { uid: data.group.uid, ismanager: data.ismanager } : undefined, { userId: owner })
  return isUnsent(message) ? undefined : canRecall(message, { userId: owner, isManager })
}

/** The line that replaces a recalled message. It keeps the member's own text, which can be edited again. */
function placeholder(message: ChatMessage, mode: RecallMode): ChatMessage {
  const isText = mode === 'self' && (message.highmode === kinds.plain || message.highmode === kinds.text)
  return {
    ...message,
    highmode: kinds.system,
    message: mode === 'self' ? '你撤回了一条消息' : `${core.userinfo.nickname || '管理员'} 撤回了一条消息`,
    special: isText ? { type: 'revoked', value: message.message } : { type: 'revoked_by_admin', value: '' },
  }
}

/** The rows after a message was recalled, or deleted when `mode` is undefined. */
export const withCancelled = (rows: ChatMessage[], id: ChatMessage['id'], mode?: RecallMode) =>
  rows.flatMap(row => !sameId(row.id, id) ? row : mode ? placeholder(row, mode) : [])

/** Recalls or deletes a message. This is an optimistic update: the message is shown again when the server refuses. */
export async function cancelMessage({ chat, changeRows, DialogCache }: Messages, message: ChatMessage, mode?: RecallMode): Promise<boolean> {
  // The message may have been sent, and got the server's id, while the member was asked to confirm.
  const current = chat.data.messages.find(row => rowKey(row) === rowKey(message)) ?? message
  const original = { ...toRaw(current) }
  const { id } = original
  const replace = (change: (rows: ChatMessage[]) => ChatMessage[]) => {
    changeRows(change)
    DialogCache()
  }

  replace(rows => withCancelled(rows, id, mode))
  if (isUnsent(original)) {
    emitInTabs('ChatMessageOutcome', { type: chat.type, cid: chat.chatid, id, deleted: true })
    return true
  }
  const reply = await core.get<unknown>('dialog/cancelchat', { mid: id, recall: mode && 1 }).catch(() => undefined)
  if (core.isSuccess(reply) || (core.isServerReply(reply) && reply.message === '找不到该消息'))
    return true
  replace(rows => insertMessages(rows.filter(row => !sameId(row.id, id)), [original]))
  if (core.isServerReply(reply))
    core.toast(typeof reply.message === 'string' && reply.message ? reply.message : '操作失败', reply.redirect, reply.type)
  return false
}

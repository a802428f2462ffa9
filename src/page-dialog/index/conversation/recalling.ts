import { toRaw } from 'vue'
import { core } from '@/core'
import { emitInTabs } from '@/core/browserTabs'
import { changeCachedRows } from '@/core/conversationCache'
import { deleteFromOutbox } from '@/core/outbox'
import { type ChatMessage, type RecallMode, canRecall, kinds } from '@/shared/chat'
import { isRecalled } from '@/shared/chat/forwardRules'
import { resolveSelfRole } from '@/shared/groups/memberRules'
import { type Row, insertMessages, rowKey, sameId, storedId } from './rows'
import type { ConversationRecord } from './types'
import type { Messages } from './useMessages'

/**
 * Whether the member may recall a message as its sender or as a manager; undefined when the message can only be
 * deleted.
 */
export function recallModeOf(message: ChatMessage, { owner, type, data }: ConversationRecord): RecallMode | undefined {
  const { isManager } = resolveSelfRole(type === 'group' ? { uid: data.group.uid, ismanager: data.ismanager } : undefined, { userId: owner })
  return storedId(message) ? canRecall(message, { userId: owner, isManager }) : undefined
}

/** The line that replaces a recalled message. It keeps the member's own text, which can be edited again. */
function placeholder(message: ChatMessage, mode: RecallMode): ChatMessage {
  const isText = mode === 'self' && (message.highmode === kinds.plain || message.highmode === kinds.text)
  return {
    ...message,
    highmode: kinds.system,
    quote: '',
    message: mode === 'self' ? '你撤回了一条消息' : `${core.userinfo.nickname || '管理员'} 撤回了一条消息`,
    special: isText ? { type: 'revoked', value: message.message } : { type: 'revoked_by_admin', value: '' },
  }
}

/** The rows after a message was recalled, or deleted when `mode` is undefined. */
export const withCancelled = (rows: ChatMessage[], id: ChatMessage['id'], mode?: RecallMode) =>
  rows.flatMap(row => !sameId(row.id, id) || (mode && isRecalled(row)) ? row : mode ? placeholder(row, mode) : [])

/** A row whose recall got no answer. The server may have recalled it, but only this phone still has the text to edit. */
export const withUnknownRecall = (row: Row, mode?: RecallMode): Row => mode && !isRecalled(row) ? { ...row, recalled: placeholder(row, mode) } : row

/**
 * Tells the copy, the pages and the conversation lists of all tabs that the server has recalled or deleted a message. Its
 * own events only go to the other members.
 */
export function announceCancelled({ type, chatid: cid, key }: ConversationRecord, id: ChatMessage['id'], mode?: RecallMode) {
  changeCachedRows(type, cid, rows => withCancelled(rows, id, mode))
  emitInTabs('ChatMessageCancelled', { key, id, mode })
}

/** Recalls or deletes a message. This is an optimistic update: the message is shown again when the server refuses. */
export async function cancelMessage({ chat, findRow, changeRows, DialogCache }: Messages, message: ChatMessage, mode?: RecallMode): Promise<boolean> {
  // The message may have been sent, and got the server's id, while the member was asked to confirm.
  const original = { ...toRaw(findRow(row => rowKey(row) === rowKey(message)) ?? message) }
  const { id } = original
  if (!storedId(original)) {
    await deleteFromOutbox(String(id))
    return true
  }
  changeRows(rows => withCancelled(rows, id, mode))
  const reply = await core.get<unknown>('dialog/cancelchat', { mid: id, recall: mode && 1 }).catch(() => undefined)
  if (core.isSuccess(reply) || (core.isServerReply(reply) && reply.message === '找不到该消息')) {
    announceCancelled(chat, id, mode)
    return true
  }
  const restored = reply === undefined ? withUnknownRecall(original, mode) : original
  changeRows(rows => insertMessages(rows.filter(row => !sameId(row.id, id)), [restored]))
  DialogCache()
  if (core.isServerReply(reply))
    core.toast(typeof reply.message === 'string' && reply.message ? reply.message : '操作失败', reply.redirect, reply.type)
  else
    announceUnknownOutcome()
  return false
}

/** Without an answer, only the server knows what has become of a message: pages and lists of all tabs ask it. */
export const announceUnknownOutcome = () => emitInTabs('SRredialog', { type: 'redialog' })

import { type ChatMessage, kinds } from '../chat'

/* Which messages may be forwarded. The server checks every request by the same rules. */

export const FORWARD_MAX_BATCH = 99
/** characters; an emoji counts as one */
export const COMMENT_MAX_LENGTH = 200

/** one by one, or merged into one record */
export type ForwardMode = 'each' | 'merge'

/** The fields that the rules use. */
interface Forwardable extends Partial<Pick<ChatMessage, 'uid' | 'highmode'>> {
  id?: number | string
  special?: { type: string } | null
}

interface SkippedMessage {
  mid?: number | string
  reason: string
}

const neverForwardable: Record<number, string> = {
  [kinds.transfer]: 'transfer_not_forwardable',
  [kinds.redpacket]: 'redpacket_not_forwardable',
  [kinds.system]: 'system_message',
  [kinds.exchangeRequest]: 'contact_exchange',
  [kinds.exchangeReply]: 'contact_exchange',
  [kinds.walletNotice]: 'wallet_notice',
  [kinds.taskNotice]: 'task_notice',
}

const notMergeable: Record<number, string> = {
  [kinds.voice]: 'voice_not_mergeable',
  [kinds.forwardBundle]: 'merged_bundle_not_mergeable',
}

export const isRecalled = ({ special }: Pick<Forwardable, 'special'>) => special?.type === 'revoked' || special?.type === 'revoked_by_admin'

/** The reason why a message can't be forwarded in this mode; empty when it can. */
function refusalReason(message: Forwardable | undefined, mode: ForwardMode): string {
  if (!message || !Number(message.id || 0))
    return 'message_not_persisted'
  if (!message.uid)
    return 'system_message'
  if (isRecalled(message))
    return 'revoked_message'
  const kind = message.highmode ?? kinds.plain
  return neverForwardable[kind] ?? (mode === 'merge' ? notMergeable[kind] : undefined) ?? ''
}

export const isEachForwardable = (message?: Forwardable) => !refusalReason(message, 'each')
export const isMergeForwardable = (message?: Forwardable) => !refusalReason(message, 'merge')

export function filterByMode<Message extends Forwardable>(messages: Message[], mode: ForwardMode) {
  const kept: Message[] = []
  const skipped: SkippedMessage[] = []
  for (const message of messages) {
    const reason = refusalReason(message, mode)
    if (reason)
      skipped.push({ mid: message.id, reason })
    else
      kept.push(message)
  }
  return { kept, skipped }
}

/** Shortens a comment to the maximum length without splitting an emoji. */
export const cutComment = (comment: string) => [...comment].slice(0, COMMENT_MAX_LENGTH).join('')

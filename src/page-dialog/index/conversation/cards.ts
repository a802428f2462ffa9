import { type ChatMessage, kinds } from '@/core/chat'
import { parseRecord } from '@/core/records'
import { isContactExchange, withCard } from '@/qamsocket/contactExchange'

const cardKinds: number[] = [kinds.exchangeRequest, kinds.exchangeReply, kinds.taskNotice, kinds.operatorInvite]

/** A message whose JSON body describes a card; whoever wrote it may not name the page that a tap opens. */
export function readCard(message: ChatMessage): ChatMessage {
  if (isContactExchange(message))
    return withCard(message)
  return cardKinds.includes(Number(message.highmode)) ? { ...message, url: '' } : message
}

/** A card that waited for an answer when the phone kept it may have changed since. */
export function mayBeOutdated(message: ChatMessage): boolean {
  const body = cardKinds.includes(Number(message.highmode)) ? parseRecord(message.message) : undefined
  return !!body && (body.status === 'pending' || (!body.status && !body.action))
}

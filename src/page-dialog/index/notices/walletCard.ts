/*
 * Reads a wallet card from a chat message and determines the time to display with it.
 */
import { type ChatMessage, kinds } from '@/shared/chat'
import { parseRecord, textOf } from '@/shared/values'
import { formatDateTime } from '@/utils/texts/dateText'
import type { WalletPayCard } from './notices.dto'

export function walletPayCard({ highmode, message }: Pick<ChatMessage, 'highmode' | 'message'>): WalletPayCard | undefined {
  const body = highmode === kinds.walletNotice ? parseRecord(message) : undefined
  // Missing and falsy values become empty text, so an amount of 0 counts as missing.
  const field = (name: keyof WalletPayCard) => textOf(body?.[name] || '')
  const card = { service: field('service'), voucher_title: field('voucher_title'), desc: field('desc'), amount: field('amount'), time_text: field('time_text') }
  // desc and time_text may be empty; the other three fields are required.
  return card.service && card.voucher_title && card.amount ? card : undefined
}

/** Some servers send milliseconds: larger timestamps aren't seconds. */
const MAX_SECONDS = 20_000_000_000

export function walletPayCardTime(message: Pick<ChatMessage, 'highmode' | 'message' | 'addtime' | 'dateline'>): string {
  const time = message.addtime || message.dateline || 0
  // The card's own text wins over the message's timestamp. For example, 1,800,000,000,000 is above
  // the limit and is divided to 1,800,000,000 seconds.
  return walletPayCard(message)?.time_text || (time > 0 ? formatDateTime(time < MAX_SECONDS ? time : time / 1000) : '')
}

import { type ChatMessage, kinds } from '@/shared/chat'
import { parseRecord } from '@/shared/values'
import { formatDateTime } from '@/utils/texts/dateText'
import type { WalletPayCard } from './notices.dto'

const text = (value: unknown) => value ? String(value) : ''

export function walletPayCard({ highmode, message }: Pick<ChatMessage, 'highmode' | 'message'>): WalletPayCard | undefined {
  const body = highmode === kinds.walletNotice ? parseRecord(message) : undefined
  if (!body?.service || !body.voucher_title || !body.amount)
    return undefined
  return {
    service: text(body.service),
    voucher_title: text(body.voucher_title),
    desc: text(body.desc),
    amount: text(body.amount),
    time_text: text(body.time_text),
  }
}

/** Some servers send milliseconds: larger timestamps aren't seconds. */
const MAX_SECONDS = 20_000_000_000

export function walletPayCardTime(message: Pick<ChatMessage, 'highmode' | 'message' | 'addtime' | 'dateline'>): string {
  const time = message.addtime || message.dateline || 0
  return walletPayCard(message)?.time_text || (time > 0 ? formatDateTime(time < MAX_SECONDS ? time : time / 1000) : '')
}

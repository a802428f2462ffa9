/*
 * Turns a paid order into a wallet card in the payer's chat.
 */
import type { WalletPayCard } from '../../src/page-dialog/index/notices/notices.dto'
import { kinds } from '../../src/shared/chat'
import { centsText } from '../../src/shared/money'
import type { Data } from '../base/database'
import { notify } from '../chat/messages'
import type { Order } from '../data/orders'

/** Sends the payer a notice about a paid order. */
export function notifyPayment(data: Data, payer: number, { title, summary, cents }: Order) {
  // Formatted once for both the card and the short preview text, so they show the same amount. The
  // card itself travels as JSON in `message`, and `special` holds the preview.
  const amount = centsText(cents)
  const card: WalletPayCard = { service: '支付成功', voucher_title: title, desc: summary, amount, time_text: '' }
  notify(data, payer, 'wallet_notice', {
    highmode: kinds.walletNotice,
    message: JSON.stringify(card),
    special: { type: 'normal', value: '', simpleContent: `${title} ¥${amount}` },
  })
}

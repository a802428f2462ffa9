import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { moveToCashier } from '@/utils/money/cashier'

/** Opens the cashier if the group charges a fee: the member joins once the order is paid. False for any other reply. */
export function payForJoining({ type, message }: ServerReply): boolean {
  if (type !== 'success' || !isRecord(message) || !message.tid)
    return false
  moveToCashier({ tid: String(message.tid), fp: 'detail' }, String(message.message ?? ''))
  return true
}

import type { ServerReply } from '@/core/reply.dto'

/** The reply to a new order that must be paid. */
export interface OrderReply extends ServerReply {
  message?: { tid: string, message: string } | string
}

import type { ServerReply } from '@/core/reply.dto'

/** An order that waits to be paid. */
export interface OrderReply extends ServerReply {
  message?: { tid: string, message: string } | string
}

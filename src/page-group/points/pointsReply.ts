import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'

/** A reply about points: a success without a `message`, or why not. */
export type PointsAnswer<Reply> = Reply | ServerReply

/** Tells why something was refused, in either field that servers use. */
export function tellRefusal(reply: PointsAnswer<object>) {
  if (core.isServerReply(reply))
    core.report(reply)
  else if (isRecord(reply) && reply.msg)
    core.toast(String(reply.msg))
}

/** The reply, unless it is a refusal, which has been told then. */
export function granted<Reply extends object>(reply: PointsAnswer<Reply>): Reply | undefined {
  if (core.isSuccess(reply))
    return reply as Reply
  tellRefusal(reply)
}

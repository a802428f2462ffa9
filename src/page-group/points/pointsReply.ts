import { core } from '@/core'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'

/** The reply of a points route: its data, or an error. */
export type PointsAnswer<Reply> = Reply | ServerReply

/** Shows the reason of an error. Servers send it as `message` or as `msg`. */
function showError(reply: PointsAnswer<object>) {
  if (core.isServerReply(reply))
    core.report(reply)
  else if (isRecord(reply) && reply.msg)
    core.toast(String(reply.msg))
}

/** The reply if it is a success. Otherwise undefined; the error has been shown. */
export function successOf<Reply extends object>(reply: PointsAnswer<Reply>): Reply | undefined {
  if (core.isSuccess(reply))
    return reply as Reply
  showError(reply)
}

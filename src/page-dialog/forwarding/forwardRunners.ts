import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'
import type { ForwardMode } from '@/shared/chat/forwardRules'
import type { ForwardTarget } from '@/store/multiForward'
import { type PoolOptions, runPool } from '../runPool'

interface ForwardOptions extends PoolOptions {
  mids: number[]
  targets: ForwardTarget[]
  mode: ForwardMode
  comment: string
}

export interface ForwardTargetResult {
  ok: boolean
  target: ForwardTarget
  /** the reason of a failure */
  message: string
}

/**
 * Undefined when the request failed. Throws when the session has ended, because the other requests must not be sent
 * then.
 */
export async function replyOf(call: Promise<ServerReply>): Promise<ServerReply | undefined> {
  try {
    return await call
  }
  catch (error) {
    if (error instanceof CallFailed && error.reason !== 'session')
      return undefined
    throw error
  }
}

/**
 * Ids of requests without a reply, by their content. A retry uses the same id, because the server may have handled the
 * first one.
 */
const pendingRequestIds = new Map<string, string>()

/** A UUID with hyphens, as servers expect it. */
const requestId = () => newId().replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

function groupByResult<Result extends { ok: boolean }>(results: Result[]) {
  return { ok: results.filter(({ ok }) => ok), fail: results.filter(({ ok }) => !ok) }
}

const messageTextOf = (reply?: ServerReply) => String(reply?.message ?? '')

/** Also true for the error text of a proxy between app and server. */
const isUnanswered = (reply?: ServerReply) => !core.isSuccess(reply) && /^$|timeout|超时|网络/.test(messageTextOf(reply))

/** Forwards messages to several conversations. Refusals by the server are returned, not thrown. */
export async function multiForwardChat({ mids, targets, mode, comment, ...pool }: ForwardOptions) {
  async function forward(target: ForwardTarget): Promise<ForwardTargetResult> {
    const { cid, type } = target
    const content = [core.userinfo.uid, mode, type, cid, ...mids].join()
    const request_id = pendingRequestIds.get(content) ?? requestId()
    pendingRequestIds.set(content, request_id)
    const body = { mids: mids.join(','), mode, comment, cid, type, request_id }
    const post = () => replyOf(core.post<ServerReply>('dialog/forward', body, { quiet: true }))
    let reply = await post()
    if (isUnanswered(reply))
      reply = await post()
    if (!isUnanswered(reply))
      pendingRequestIds.delete(content)
    return { ok: core.isSuccess(reply), target, message: messageTextOf(reply) || '发送失败' }
  }
  return groupByResult(await runPool(targets, forward, pool))
}

/** Recalls or deletes messages. A message that the server can't find counts as deleted. */
export async function multiCancelChat(mids: number[], pool: PoolOptions) {
  return groupByResult(await runPool(mids, async (mid) => {
    const reply = await replyOf(core.get<ServerReply>('dialog/cancelchat', { mid }, { quiet: true }))
    return { mid, ok: core.isSuccess(reply) || messageTextOf(reply) === '找不到该消息' }
  }, pool))
}

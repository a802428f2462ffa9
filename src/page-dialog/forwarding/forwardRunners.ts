import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ForwardMode } from '@/shared/chat/forwardRules'
import type { ServerReply } from '@/core/reply.dto'
import { newId } from '@/platform/newId'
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
  /** why not */
  message: string
}

/** After the session's end nothing may be done in its name, so that ends the whole run. */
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

/** Requests that got no answer, by what they asked for: asking again is then the same request, since the server may have done it. */
const unanswered = new Map<string, string>()

/** In the form that servers know ids in. */
const requestId = () => newId().replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

function split<Result extends { ok: boolean }>(results: Result[]) {
  return { ok: results.filter(({ ok }) => ok), fail: results.filter(({ ok }) => !ok) }
}

const wordsOf = (reply?: ServerReply) => String(reply?.message ?? '')

/** Something on the way may answer in the server's place. */
const isUnanswered = (reply?: ServerReply) => !core.isSuccess(reply) && /^$|timeout|超时|网络/.test(wordsOf(reply))

/** Sends messages to several conversations. What a server refuses is a result, not an error. */
export async function multiForwardChat({ mids, targets, mode, comment, ...pool }: ForwardOptions) {
  async function forward(target: ForwardTarget): Promise<ForwardTargetResult> {
    const { cid, type } = target
    const asked = [core.userinfo.uid, mode, type, cid, ...mids].join()
    const request_id = unanswered.get(asked) ?? requestId()
    unanswered.set(asked, request_id)
    const body = { mids: mids.join(','), mode, comment, cid, type, request_id }
    const post = () => replyOf(core.post<ServerReply>('dialog/forward', body, { quiet: true }))
    let reply = await post()
    if (isUnanswered(reply))
      reply = await post()
    if (!isUnanswered(reply))
      unanswered.delete(asked)
    return { ok: core.isSuccess(reply), target, message: wordsOf(reply) || '发送失败' }
  }
  return split(await runPool(targets, forward, pool))
}

/** Takes messages back, or deletes them. One that the server no longer finds is gone as well. */
export async function multiCancelChat(mids: number[], pool: PoolOptions) {
  return split(await runPool(mids, async (mid) => {
    const reply = await replyOf(core.get<ServerReply>('dialog/cancelchat', { mid }, { quiet: true }))
    return { mid, ok: core.isSuccess(reply) || wordsOf(reply) === '找不到该消息' }
  }, pool))
}

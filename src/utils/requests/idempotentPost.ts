import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import { contentOf, trackPost } from '@/core/repeatedPosts'
import { addUnanswered, removeUnanswered, unansweredId } from '@/core/unansweredPosts'

type PostOptions = Parameters<typeof core.post>[2] & {
  /** A second execution does no harm, as when a record is only edited. A lost answer is an ordinary failure then. */
  isRepeatable?: boolean
  /** The members for whom it creates something, if it creates it for each. `identity` leaves them out. */
  recipients?: number[]
}

const warn = () => core.confirm('网络异常，没有收到结果。本次操作可能已经成功，请先核对余额或记录，以免重复提交。', '结果未确认', { showCancel: false, confirmText: '知道了' })

/** Asks before something is done that may have been done already. */
export const confirmRepetition = () => core.confirm('上次提交可能已经成功，再次提交可能会重复扣费或重复创建。', '确定再次提交？', { confirmText: '再次提交', danger: true })

/**
 * Gives a `core.post` for what must not be done twice because it costs or creates something: a withdrawal, an exchange,
 * an import. Without an answer the app can't know what happened. It tells the member so, calls `reload` to show the
 * present balance or records, and sends the same request again only after a question. A direct repetition has the same
 * idempotency key, but most servers ignore that.
 */
export function idempotentPost(reload?: () => unknown) {
  /**
   * Anything but a record is no answer of the server and counts as a failed call, as does a repetition that the member
   * declines. `identity` tells requests apart where the data also hold something that changes by itself, or a password,
   * of which the phone must not even keep a digest.
   * @shaped
   */
  async function post<Reply extends object>(route: string, data: Record<string, unknown>, { isRepeatable, recipients, ...options }: PostOptions = {}, identity = data): Promise<Reply> {
    const sender = String(core.userinfo.uid)
    const requests = recipients?.map(recipient => contentOf(sender, route, { ...identity, recipients: [recipient] })) ?? [contentOf(sender, route, identity)]
    if (requests.some(request => unansweredId(request) !== undefined) && !isRepeatable && !await confirmRepetition())
      throw new CallFailed('abort')
    // Without a network, nothing leaves the phone, and a lost answer is an ordinary failure.
    const isCritical = !isRepeatable && core.networkState
    const sent = trackPost(sender, route, recipients ? { ...identity, recipients } : identity)
    if (isCritical) {
      addUnanswered(requests)
      addUnanswered([sent.content], sent.requestid)
    }
    const quiet = options.quiet || isCritical
    try {
      const reply = await core.post<Reply | string | null>(route, data, { ...options, quiet, requestid: sent.requestid })
      if (reply && typeof reply === 'object') {
        removeUnanswered([sent.content, ...requests])
        return reply
      }
      if (!quiet)
        core.toast(options.failureText ?? '网络链接失败')
      throw new CallFailed('network')
    }
    catch (error) {
      sent.lostAt = Date.now()
      // By the time that the member has read the warning, the network may be back.
      if (isCritical && error instanceof CallFailed && error.reason !== 'session')
        void warn().then(() => reload?.())
      throw error
    }
  }

  return post
}

export type IdempotentPost = ReturnType<typeof idempotentPost>

/**
 * Saves a draft that the member goes on editing after a lost answer. The server may have created something of the first
 * version, and the edited one must not create a second. So the first version is sent again before the edited one.
 * `send` throws when no answer comes.
 */
export function createOnce(isNew: () => boolean, send: (draft: string) => Promise<boolean>) {
  let unanswered: string | undefined

  async function attempt(draft: string): Promise<boolean> {
    unanswered = isNew() ? draft : undefined
    const isTaken = await send(draft)
    unanswered = undefined
    return isTaken
  }

  return async (draft: string): Promise<boolean> =>
    (unanswered === undefined || unanswered === draft || await attempt(unanswered)) && attempt(draft)
}

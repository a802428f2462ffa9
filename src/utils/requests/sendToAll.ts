import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { emit } from '@/platform/events'
import { newId } from '@/platform/newId'
import { kinds } from '@/shared/chat'
import { plainTextToChatHtml } from '@/shared/chat/chatText'
import { isRecord } from '@/shared/values'
import { confirmedMessages } from '@/utils/chat/postIntoChat'
import { HistoryRefused, hasContentOf, loadMessagePage } from '@/utils/chat/storedMessages'
import { pause } from '@/utils/pause'
import { failReasonOf } from './failReason'

interface Part {
  highmode: number
  message: string
  /** the line in the list of conversations */
  spct: string
}

export interface Broadcast {
  text: string
  /** the stored path of the picture */
  picture?: string
}

/** ms between two friends, because of the server's rate limit; each friend gets at most two messages */
const SEND_INTERVAL = 200
/** Up to this number of friends, no pause is needed. */
const THROTTLE_FROM = 250
/** ms between the retries when the network fails */
const retryDelays = [1000, 2000, 4000, 8000]

/**
 * Sends a message to friends one after the other, as if they were written by hand. A friend counts as reached when both
 * text and picture were sent; `reasons` has the failures of the others.
 */
export async function sendToAll(uids: number[], { text, picture }: Broadcast, onProgress: (nth: number) => void) {
  const parts: Part[] = [
    ...text ? [{ highmode: kinds.plain, message: plainTextToChatHtml(text), spct: text }] : [],
    ...picture ? [{ highmode: kinds.image, message: picture, spct: '[图片]' }] : [],
  ]
  const post = postWithRetries(core.userinfo.uid)
  const reasons: string[] = []
  for (const [index, cid] of uids.entries()) {
    onProgress(index + 1)
    const failures: string[] = []
    for (const part of parts)
      failures.push(await postOne(cid, part, post))
    reasons.push(...failures.filter(Boolean).slice(0, 1))
    if (uids.length > THROTTLE_FROM)
      await pause(SEND_INTERVAL)
  }
  return { reached: uids.length - reasons.length, missed: reasons.length, reasons }
}

interface SentReply extends ServerReply {
  status?: number
  /** the name and picture of the conversation, or the reason for a refusal */
  message?: { id?: number, dialogname?: string, dialogcover?: string } | string
}

/** Posts a message; undefined without a reply of the server. */
type Post = (data: Record<string, unknown>) => Promise<SentReply | undefined>

/** seconds by which the phone's clock may be ahead of the server's */
const CLOCK_TOLERANCE = 600

/** The reply that was lost, if the server has stored the message since `since` (seconds). Throws if it doesn't tell. */
async function findStored(data: Record<string, unknown>, since: number): Promise<SentReply | undefined> {
  const { messages } = await loadMessagePage({ type: 'normal', cid: Number(data.cid) })
  const own = messages.findLast(({ uid }) => uid === core.userinfo.uid)
  return own && !confirmedMessages.has(own.id) && own.addtime >= since - CLOCK_TOLERANCE && hasContentOf(own, Number(data.highmode), data) ? { status: 1, message: { id: Number(own.id) } } : undefined
}

/**
 * Posts with retries after network failures. A retry first looks whether the server has the message, so nobody gets it
 * twice. After a message has failed completely, the next ones aren't retried until one succeeds.
 */
function postWithRetries(sender: number): Post {
  let mayRetry = true
  return async (data) => {
    const requestid = newId()
    const since = Date.now() / 1000
    const attempt = async (isRetry: boolean) => (isRetry && await findStored(data, since)) || core.post<SentReply>('dialog/postchat', data, { quiet: true, requestid })
    let reply: SentReply | undefined
    for (const delay of [0, ...mayRetry ? retryDelays : []]) {
      if (delay)
        await pause(delay)
      // Another member may have signed in while the network was down.
      if (core.userinfo.uid !== sender)
        throw new CallFailed('session')
      const answer = await attempt(delay > 0).catch((error: unknown) => {
        if (error instanceof HistoryRefused)
          return error.reply as SentReply
        if (!(error instanceof CallFailed) || error.reason !== 'network')
          throw error
      })
      reply = isRecord(answer) ? answer : undefined
      mayRetry = !!reply
      if (mayRetry)
        break
    }
    return reply
  }
}

/** Sends one part; gives the reason for a failure, or an empty text. */
async function postOne(cid: number, { highmode, message, spct }: Part, post: Post): Promise<string> {
  try {
    const reply = await post({ dialogtype: 'normal', vid: 0, yuyintime: 0, at: '', exkey: '', quote: '', nospeak: 1, cid, highmode, message })
    if (reply?.status !== 1)
      return failReasonOf(reply)
    const sent = isRecord(reply.message) ? reply.message : {}
    if (sent.id)
      confirmedMessages.add(sent.id)
    emit('DialogPost', { cid, type: 'normal', spct, avatar: sent.dialogcover ?? '', title: sent.dialogname ?? '' })
    return ''
  }
  catch (error) {
    // After the end of the session, nothing more may be sent in its name.
    if (!(error instanceof CallFailed) || error.reason === 'session')
      throw error
    return failReasonOf(undefined)
  }
}

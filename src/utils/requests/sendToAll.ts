import { core } from '@/core'
import { kinds } from '@/shared/chat'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { isRecord } from '@/shared/values'
import { emit } from '@/platform/events'
import { newId } from '@/platform/newId'
import { plainTextToChatHtml } from '@/shared/chat/chatText'
import { failReasonOf } from './failReason'
import { pause } from '@/utils/pause'

interface Part {
  highmode: number
  message: string
  /** the line in the list of conversations */
  spct: string
}

export interface Broadcast {
  text: string
  /** where the server keeps the picture */
  picture?: string
}

/** ms; the server takes so many messages a minute from one member, and each gets at most two */
const PAUSE = 200
/** Fewer than this many are written to without a pause. */
const MANY = 250
/** ms between the attempts while the line is cut */
const PAUSES = [1000, 2000, 4000, 8000]

/** One after the other, since the server sees a person writing. Somebody counts as reached when everything arrived; why others didn't stands in `reasons`. */
export async function sendToAll(uids: number[], { text, picture }: Broadcast, onProgress: (nth: number) => void) {
  const parts: Part[] = [
    ...text ? [{ highmode: kinds.plain, message: plainTextToChatHtml(text), spct: text }] : [],
    ...picture ? [{ highmode: kinds.image, message: picture, spct: '[图片]' }] : [],
  ]
  const post = insistent(core.userinfo.uid)
  const reasons: string[] = []
  for (const [index, cid] of uids.entries()) {
    onProgress(index + 1)
    const troubles: string[] = []
    for (const part of parts)
      troubles.push(await postOne(cid, part, post))
    reasons.push(...troubles.filter(Boolean).slice(0, 1))
    if (uids.length > MANY)
      await pause(PAUSE)
  }
  return { reached: uids.length - reasons.length, missed: reasons.length, reasons }
}

interface SentReply extends ServerReply {
  status?: number
  /** the conversation's name and picture beside the message, or why it wasn't taken */
  message?: { dialogname?: string, dialogcover?: string } | string
}

/** Gives nothing when no answer of the server came. */
type Post = (data: Record<string, unknown>) => Promise<SentReply | undefined>

/**
 * Sends again what got no answer, or none that the server has written, as the same request: it may have arrived, and
 * nobody gets it twice. While the line stays cut, the next ones aren't waited for as long.
 */
function insistent(sender: number): Post {
  let isPatient = true
  return async (data) => {
    const requestid = newId()
    let reply: SentReply | undefined
    for (const delay of [0, ...isPatient ? PAUSES : []]) {
      if (delay)
        await pause(delay)
      // Somebody else may have signed in while the network was away.
      if (core.userinfo.uid !== sender)
        throw new CallFailed('session')
      const answer = await core.post<SentReply>('dialog/postchat', data, { quiet: true, requestid }).catch((error: unknown) => {
        if (!(error instanceof CallFailed) || error.reason !== 'network')
          throw error
      })
      reply = isRecord(answer) ? answer : undefined
      isPatient = !!reply
      if (isPatient)
        break
    }
    return reply
  }
}

/** Gives why it didn't arrive, or an empty text. */
async function postOne(cid: number, { highmode, message, spct }: Part, post: Post): Promise<string> {
  try {
    const reply = await post({ dialogtype: 'normal', vid: 0, yuyintime: 0, at: '', exkey: '', quote: '', nospeak: 1, cid, highmode, message })
    if (reply?.status !== 1)
      return failReasonOf(reply)
    const sent = isRecord(reply.message) ? reply.message : {}
    emit('DialogPost', { cid, type: 'normal', spct, avatar: sent.dialogcover ?? '', title: sent.dialogname ?? '' })
    return ''
  }
  catch (error) {
    // After the session's end nobody may be written to in its name.
    if (!(error instanceof CallFailed) || error.reason === 'session')
      throw error
    return failReasonOf(undefined)
  }
}

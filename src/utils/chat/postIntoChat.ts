import { core } from '@/core'
import { type ChatMessage, conversationKey } from '@/core/chat'
import type { ServerReply } from '@/core/record'
import { newId } from '@/platform/newId'

interface Place {
  type: string
  cid: number | string
}

interface Attempt {
  chat: string
  requestid: string
  /** the newest message that was there before; absent when it can't tell what has come since */
  newest?: number
}

interface PostOptions {
  mask?: boolean
  quiet?: boolean
  /** one of hundreds: nobody looks into each conversation first */
  isMass?: boolean
}

/** What nobody has answered yet, by its words. */
const attempts = new Map<string, Attempt>()

/** Messages that the server has confirmed to this phone: none of them is what an unanswered request has made. */
export const confirmedMessages = new Set<number>()

/** What came after a message, or the newest ones. */
async function look({ type, cid }: Place, lastid = 0) {
  const { messages = [], lastid: last } = await core.get<{ messages?: ChatMessage[], lastid?: number }>('dialog', { cid, dialogtype: type, lastid }, { quiet: true })
  return { messages, newest: Math.max(lastid, Number(last) || 0, ...messages.map(({ id }) => Number(id) || 0)) }
}

async function findArrived(place: Place, newest: number): Promise<ChatMessage | undefined> {
  const { messages } = await look(place, newest)
  return messages.find(({ id, uid }) => Number(id) > newest && Number(uid) === core.userinfo.uid && !confirmedMessages.has(Number(id)))
}

/**
 * For what the server itself puts into a conversation, such as a shared link. Sent again after a lost answer it
 * mustn't stand there twice: a server that doesn't know the request again has the message, which is then the answer.
 */
export async function postIntoChat(place: Place, route: string, data: Record<string, unknown>, { isMass, ...options }: PostOptions = {}): Promise<ServerReply> {
  const chat = conversationKey(place)
  const words = JSON.stringify([core.userinfo.uid, chat, route, data])
  const before = attempts.get(words)
  const arrived = before?.newest !== undefined && await findArrived(place, before.newest).catch(() => undefined)
  if (arrived) {
    attempts.delete(words)
    confirmedMessages.add(Number(arrived.id))
    return { type: 'success', message: arrived }
  }
  const attempt = before ?? { chat, requestid: newId(), newest: isMass ? undefined : (await look(place).catch(() => undefined))?.newest }
  attempts.set(words, attempt)
  const reply = await core.post<ServerReply>(route, data, { ...options, requestid: attempt.requestid })
  attempts.delete(words)
  // What it has made can't be told from what others may have made.
  if (core.isSuccess(reply))
    attempts.forEach(other => other.chat === chat && (other.newest = undefined))
  return reply
}

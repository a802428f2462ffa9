import { core } from '@/core'
import { CallFailed } from '@/core/callFailed'
import type { ServerReply } from '@/core/reply.dto'
import { type ChatMessage, kinds } from '@/shared/chat'
import { htmlToPlainText } from '@/shared/chat/chatText'
import { isRecord, textOf } from '@/shared/values'

interface Place {
  type: string
  cid: number | string
}

export interface MessagePage {
  /** the cursor for older messages, 0 when there are none */
  firstid: number
  /** oldest first */
  messages: ChatMessage[]
}

/** The server doesn't show the conversation to this member. */
export class HistoryRefused extends Error {
  readonly reply: ServerReply

  constructor(reply: ServerReply) {
    super('The conversation was refused')
    this.reply = reply
  }
}

/** The page of messages before `firstid`, or the newest one for 0. Rejects unless the server really sends it. */
export async function loadMessagePage({ type, cid }: Place, firstid = 0, quiet = true): Promise<MessagePage> {
  const reply = await core.get<MessagePage>('dialog', { cid, dialogtype: type, ...firstid ? { getchat: 'yes', firstid } : { lastid: 0 } }, { quiet })
  if (core.isServerReply(reply))
    throw new HistoryRefused(reply)
  if (!isRecord(reply) || 'message' in reply)
    throw new CallFailed('network')
  const { messages } = reply
  const leadsBack = messages.length > 0 && (!firstid || reply.firstid < firstid)
  return { messages, firstid: leadsBack ? reply.firstid : 0 }
}

/** The newest page, and as many older ones as it takes to have every message after this id. */
export async function loadMessagesBackTo(place: Place, after = Infinity): Promise<ChatMessage[]> {
  let { messages, firstid } = await loadMessagePage(place)
  while (firstid > after) {
    const older = await loadMessagePage(place, firstid)
    messages = [...older.messages, ...messages]
    firstid = older.firstid
  }
  return messages
}

/** Servers store the two kinds of text as they like. */
export const kindOf = (highmode: number) => highmode === kinds.plain ? kinds.text : highmode

const plainTextOf = (html: string) => htmlToPlainText(html.replace(/<img[^>]*>/gi, '\uFFFC')).replace(/\s+/g, '')

/** What word filters put in place of a word, and databases in place of a character that they can't store. */
const masks = /[*＊×□■●\uFFFD]+|\?{2,}/

/** Whether the stored text is the sent one, perhaps with parts masked. */
function isSameText(sent: string, stored: string): boolean {
  const [first = '', ...pieces] = stored.split(masks)
  const last = pieces.pop()
  if (last === undefined || sent === stored)
    return sent === stored
  let end = sent.startsWith(first) ? first.length : Infinity
  for (const piece of pieces) {
    const at = sent.indexOf(piece, end + 1)
    end = at < 0 ? Infinity : at + piece.length
  }
  return sent.endsWith(last) && end < sent.length - last.length
}

const placeText = (place: unknown) => isRecord(place) ? plainTextOf(`${textOf(place.name)} ${textOf(place.address)}`) : ''

/** Whether a stored message has the content that was posted with this body. */
export function hasContentOf(stored: ChatMessage, highmode: number, body: Record<string, unknown>): boolean {
  if (kindOf(stored.highmode) !== kindOf(highmode))
    return false
  if (highmode === kinds.location)
    return isSameText(placeText(body.data), placeText(stored.special.value))
  const sent = textOf(body.message)
  // A file is sent as a path, and the server returns its full address.
  return kindOf(highmode) === kinds.text ? isSameText(plainTextOf(sent), plainTextOf(stored.message)) : !!sent && stored.message.includes(sent)
}

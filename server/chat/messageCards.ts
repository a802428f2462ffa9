import type { CardType } from '../../src/core/messageCards'
import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import type { Member } from '../data/members'
import type { Place } from './conversations'
import { and, desc, eq, sql } from 'drizzle-orm'
import { cardMessage } from '../data/cardMessage'
import { messages } from '../data/conversations'
import { enter } from './conversations'
import { chatMessages } from './messages'

/** The newest form of a kind with this number that somebody else has sent the member. */
export function findCard(data: Data, { uid }: Member, highmode: number, field: string, id: number): Message | undefined {
  const hasId = sql`iif(json_valid(${messages.message}), json_extract(${messages.message}, ${`$.${field}`}), 0) = ${id}`
  const isAsked = sql`${messages.uid} <> ${uid} AND ${messages.key} IN (SELECT key FROM sides WHERE uid = ${uid})`
  return data.db.select().from(messages).where(and(eq(messages.highmode, highmode), isAsked, hasId)).orderBy(desc(messages.id)).get()
}

/** Changes a form for both members of the chat. */
export function answerCard(data: Data, { me, peer }: Place & { type: 'normal' }, card: Message, answer: object) {
  const { type, value, simpleContent = '' } = card.special!
  data.change(messages, { id: card.id }, cardMessage(type as CardType, { ...value as object, ...answer }, simpleContent))
  const changed = data.rows(messages, { id: card.id })
  for (const [member, other] of [[me, peer], [peer, me]] as const) {
    const [raw] = chatMessages(data, enter(data, member, 'normal', other.uid), changed)
    data.push(member.uid, { type: 'updatemessage', dialogtype: 'normal', dialogid: other.uid, mid: card.id, raw })
  }
}

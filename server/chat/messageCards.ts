import type { CardType } from '../../src/core/messageCards.dto'
import type { Data } from '../base/database'
import type { Message } from '../data/conversations'
import type { Member } from '../data/members'
import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import { cardMessage } from '../data/cardMessage'
import { messages } from '../data/conversations'
import { showChanged } from './rewriting'

/** Forms of a kind that carry this number. */
const isForm = (highmode: number, field: string, id: number) => and(
  eq(messages.highmode, highmode),
  sql`iif(json_valid(${messages.message}), json_extract(${messages.message}, ${`$.${field}`}), 0) = ${id}`,
)

/** The newest one that somebody else has sent the member. */
export function findCard(data: Data, { uid }: Member, highmode: number, field: string, id: number): Message | undefined {
  const isAsked = sql`${messages.uid} <> ${uid} AND ${messages.key} IN (SELECT key FROM sides WHERE uid = ${uid})`
  return data.db.select().from(messages).where(and(isForm(highmode, field, id), isAsked)).orderBy(desc(messages.id)).get()
}

/** All in these conversations. */
export const cardsIn = (data: Data, keys: string[], highmode: number, field: string, id: number): Message[] =>
  data.db.select().from(messages).where(and(inArray(messages.key, keys), isForm(highmode, field, id))).all()

/** Changes a form for everybody in its conversation. */
export function answerCard(data: Data, message: Message, answer: object) {
  const { type, value, simpleContent = '' } = message.special!
  data.change(messages, { id: message.id }, cardMessage(type as CardType, { ...value as object, ...answer }, simpleContent))
  showChanged(data, message)
}

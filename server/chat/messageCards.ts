import { and, desc, eq, inArray, sql } from 'drizzle-orm'
import type { CardType } from '../../src/core/messageCards.dto'
import type { Data } from '../base/database'
import { cardMessage } from '../data/cardMessage'
import type { Message } from '../data/conversations'
import { messages } from '../data/conversations'
import type { Member } from '../data/members'
import { pushMessageUpdate } from './messageUpdates'

/** Matches cards of a kind whose JSON has this id in `field`. */
const isCardAbout = (highmode: number, field: string, id: number) => and(
  eq(messages.highmode, highmode),
  sql`iif(json_valid(${messages.message}), json_extract(${messages.message}, ${`$.${field}`}), 0) = ${id}`,
)

/** The newest card about this id that the member has received. */
export function findReceivedCard(data: Data, { uid }: Member, highmode: number, field: string, id: number): Message | undefined {
  const isReceived = sql`${messages.uid} <> ${uid} AND ${messages.key} IN (SELECT key FROM sides WHERE uid = ${uid})`
  return data.db.select().from(messages).where(and(isCardAbout(highmode, field, id), isReceived)).orderBy(desc(messages.id)).get()
}

/** All cards about this id in these conversations. */
export const cardsIn = (data: Data, keys: string[], highmode: number, field: string, id: number): Message[] =>
  data.db.select().from(messages).where(and(inArray(messages.key, keys), isCardAbout(highmode, field, id))).all()

/** Changes the values of a card for all participants of its conversation. */
export function updateCard(data: Data, message: Message, changes: object) {
  const { type, value, simpleContent = '' } = message.special!
  data.change(messages, { id: message.id }, cardMessage(type as CardType, { ...value as object, ...changes }, simpleContent))
  pushMessageUpdate(data, message)
}

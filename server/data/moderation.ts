import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'
import { sampleHistory } from './history'
import { sampleMoments } from './moments/samples'
import { findSensitive } from './sensitiveWords'

/** Published texts that a reviewer should look at. */
export const flaggedTexts = sqliteTable('flagged_texts', {
  id: integer().primaryKey(),
  /** who wrote it */
  uid: integer().notNull(),
  source: text({ enum: ['message', 'album', 'comment'] }).notNull(),
  /** of the message, moment or comment */
  aid: integer().notNull(),
  label: text().notNull(),
  isSuspicion: integer({ mode: 'boolean' }).notNull().default(false),
  /** as it was written, in the form in which its source keeps it */
  input: text().notNull(),
  filtered: text().notNull(),
  /** 0 until a reviewer has decided */
  status: integer().notNull().default(0),
  /** seconds */
  addtime: integer().notNull(),
}, table => [index('flagged_texts_source').on(table.source, table.aid)])

export type FlaggedText = typeof flaggedTexts.$inferSelect

/** Of a member who was banned for it; the messages are gone. */
const banned = ['刷单返利，日入三百，加微信详聊', '内部荐股群，稳赚不赔，先到先得', '代开发票，点数低，当天出']

function samples() {
  const { messages } = sampleHistory()
  const { moments, comments } = sampleMoments(Date.now())
  const texts = [
    ...messages.filter(({ uid }) => uid).map(({ id, uid, message, addtime }) => ({ source: 'message' as const, aid: id, uid, input: message, addtime })),
    ...moments.map(({ id, uid, content = '', addtime }) => ({ source: 'album' as const, aid: id!, uid, input: content, addtime })),
    ...comments.map(({ id, uid, content, addtime }) => ({ source: 'comment' as const, aid: id!, uid, input: content, addtime })),
    ...banned.map((text, index) => ({ source: 'message' as const, aid: 0, uid: 8, input: `<p>${text}</p>`, addtime: now() - 5400 * (index + 1) })),
  ]
  return texts.flatMap((text) => {
    const found = findSensitive(text.input)
    return found ? { ...text, ...found } : []
  }).sort((one, other) => one.addtime - other.addtime).map((text, index) => ({ ...text, status: Number(index < 4) }))
}

export const tables = [declare(flaggedTexts, samples)]

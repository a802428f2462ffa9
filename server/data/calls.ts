import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Voice and video calls. The id is also the number of the call's room. */
export const phoneCalls = sqliteTable('phone_calls', {
  id: integer().primaryKey(),
  mode: text({ enum: ['voice', 'video'] }).notNull(),
  /** uids */
  caller: integer().notNull(),
  callee: integer().notNull(),
  /** "opened": the callee has opened the call page but not answered yet */
  state: text({ enum: ['ringing', 'opened', 'talking', 'over'] }).notNull().default('ringing'),
  /** milliseconds, like `answered`; 0 for not yet */
  startedAt: integer('begun').notNull(),
  answered: integer().notNull().default(0),
}, table => [
  index('phone_calls_caller').on(table.caller, table.state),
  index('phone_calls_callee').on(table.callee, table.state),
])

export type PhoneCall = typeof phoneCalls.$inferSelect

export const tables = [phoneCalls]

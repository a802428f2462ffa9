import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Calls between two members; the id is the number of their room. */
export const phoneCalls = sqliteTable('phone_calls', {
  id: integer().primaryKey(),
  mode: text({ enum: ['voice', 'video'] }).notNull(),
  /** the two by their uids */
  caller: integer().notNull(),
  callee: integer().notNull(),
  /** "opened": the callee looks at it and has yet to answer */
  state: text({ enum: ['ringing', 'opened', 'talking', 'over'] }).notNull().default('ringing'),
  /** milliseconds, like the time of the answer */
  begun: integer().notNull(),
  answered: integer().notNull().default(0),
}, table => [
  index('phone_calls_caller').on(table.caller, table.state),
  index('phone_calls_callee').on(table.callee, table.state),
])

export type PhoneCall = typeof phoneCalls.$inferSelect

export const tables = [phoneCalls]

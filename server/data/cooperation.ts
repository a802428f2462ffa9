import type { CooperationTarget } from '../../src/page-member/cooperation-target/cooperationTarget.dto'
import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Whom members would like to work with. */
export const cooperationTargets = sqliteTable('cooperation_targets', {
  uid: integer().primaryKey(),
  target: text({ mode: 'json' }).$type<CooperationTarget>().notNull(),
})

export const tables = [cooperationTargets]

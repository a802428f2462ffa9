/*
 * Keeps one JSON record per member; since `uid` is the primary key, a second target can't stand
 * beside the first.
 */
import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { CooperationTarget } from '../../src/page-member/cooperation-target/cooperationTarget.dto'

/** The kind of partners that members look for. */
export const cooperationTargets = sqliteTable('cooperation_targets', {
  uid: integer().primaryKey(),
  target: text({ mode: 'json' }).$type<CooperationTarget>().notNull(),
})

export const tables = [cooperationTargets]

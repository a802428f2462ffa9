import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { Data } from '../base/database'
import { now } from '../base/dates'
import type { FormerColumn } from '../base/schema'

/** Members' subscriptions to an assistant. */
export const assistants = sqliteTable('assistants', {
  uid: integer().primaryKey(),
  plan: text({ enum: ['monthly', 'yearly'] }).notNull(),
  /** seconds */
  expires: integer().notNull(),
  /** when the professional version expires, in seconds */
  proUntil: integer().notNull().default(0),
})

/** The features that members have configured. */
export const assistantFeatures = sqliteTable('assistant_features', {
  uid: integer().notNull(),
  feature: text().notNull(),
  enabled: integer({ mode: 'boolean' }).notNull().default(false),
  config: text({ mode: 'json' }).$type<Record<string, string | number>>().notNull().default({}),
}, table => [primaryKey({ columns: [table.uid, table.feature] })])

export const keywordRules = sqliteTable('keyword_rules', {
  id: integer().primaryKey(),
  uid: integer().notNull(),
  scope: text({ enum: ['private', 'group'] }).notNull(),
  keyword: text().notNull(),
  reply: text().notNull(),
  /** rules with a higher priority are tried first */
  priority: integer().notNull().default(0),
  enabled: integer({ mode: 'boolean' }).notNull().default(true),
  /** the groups that it applies to; all when empty */
  groups: text({ mode: 'json' }).$type<number[]>().notNull().default([]),
}, table => [index('keyword_rules_uid').on(table.uid, table.scope)])

export const tables = [assistants, assistantFeatures, keywordRules]

export const formerColumns: FormerColumn[] = [
  { table: assistants, name: 'level', carryOver: `proUntil = CASE level WHEN 'pro' THEN expires ELSE proUntil END` },
]

export const assistantOf = (data: Data, uid: number) => data.find(assistants, { uid })

export const isAssisted = (data: Data, uid: number) => (assistantOf(data, uid)?.expires ?? 0) > now()

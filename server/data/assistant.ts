import type { Data } from '../base/database'
import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { now } from '../base/dates'
import { declare } from '../base/declared'

/** Who has an assistant, and until when. */
export const assistants = sqliteTable('assistants', {
  uid: integer().primaryKey(),
  plan: text({ enum: ['monthly', 'yearly'] }).notNull(),
  /** seconds */
  expires: integer().notNull(),
  /** until when it is the professional one, in seconds */
  proUntil: integer().notNull().default(0),
})

/** What it may do, and how. */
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
  /** the largest is tried first */
  priority: integer().notNull().default(0),
  enabled: integer({ mode: 'boolean' }).notNull().default(true),
  /** where it works; everywhere without any */
  groups: text({ mode: 'json' }).$type<number[]>().notNull().default([]),
}, table => [index('keyword_rules_uid').on(table.uid, table.scope)])

/** The sample member whose assistant answers when somebody asks. */
const BUSY = 2

export const tables = [
  declare(assistants, () => [{ uid: BUSY, plan: 'yearly' as const, expires: now() + 300 * 86_400 }]),
  declare(assistantFeatures, () => [
    ...['p_keyword', 'g_keyword'].map(feature => ({ uid: BUSY, feature, enabled: true })),
    { uid: BUSY, feature: 'p_friend_remark', config: { remark_word: 'Orvane' } },
  ]),
  declare(keywordRules, () => [
    { uid: BUSY, scope: 'private' as const, keyword: '报价', reply: '{{nickname}}您好，报价单稍后发您，今天内一定回复。' },
    { uid: BUSY, scope: 'group' as const, keyword: '几点集合', reply: '周六早上七点半，植物园南门。' },
  ]),
]

export const assistantOf = (data: Data, uid: number) => data.find(assistants, { uid })

export const isAssisted = (data: Data, uid: number) => (assistantOf(data, uid)?.expires ?? 0) > now()

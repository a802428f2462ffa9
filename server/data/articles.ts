/*
 * Declares the table that stores articles and, as a constant in code, a two-level tree of
 * categories. `category` is a plain integer without a foreign key, so the database accepts numbers
 * that match no category.
 */
import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { StudyCategory } from '../../src/page-commission/study/study.dto'

/** Articles of the learning centre. */
export const articles = sqliteTable('articles', {
  id: integer().primaryKey(),
  category: integer().notNull(),
  title: text().notNull(),
  description: text().notNull().default(''),
  /** HTML */
  content: text().notNull(),
  cover: text().notNull().default(''),
  author: text().notNull().default('Orvane学院'),
  views: integer().notNull().default(0),
  addtime: integer().notNull(),
})

/**
 * `pid` holds the parent's `id`, 0 at the top level: 11 has `pid` 1, so 聊天 sits under 功能讲解.
 * Siblings are listed by descending `sequence`.
 */
export const articleCategories: StudyCategory[] = [
  { id: 1, pid: 0, name: '功能讲解', sequence: 50 },
  { id: 2, pid: 0, name: '奖励机制', sequence: 40 },
  { id: 3, pid: 0, name: 'Orvane文化', sequence: 30 },
  { id: 4, pid: 0, name: '平台规则', sequence: 20 },
  { id: 11, pid: 1, name: '聊天', sequence: 3 },
  { id: 12, pid: 1, name: '群组', sequence: 2 },
  { id: 13, pid: 1, name: '钱包', sequence: 1 },
]

export const tables = [articles]

import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import type { MaterialKind } from '../../src/utils/materialForward/materialForward.dto'
import { now } from '../base/dates'

export interface StoredMedia {
  type: MaterialKind
  /** of an upload, or the address of a sample */
  path: string
  name: string
  /** the path of a video's cover */
  poster?: string
}

/** Texts and media that the members of a group can forward. */
export const materials = sqliteTable('materials', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  /** the author */
  uid: integer().notNull(),
  content: text().notNull().default(''),
  media: text({ mode: 'json' }).$type<StoredMedia[]>().notNull().default([]),
  /** the category, 0 for none */
  cid: integer().notNull().default(0),
  /** 0 in review, 1 approved, 2 refused */
  status: integer().notNull().default(0),
  top: integer({ mode: 'boolean' }).notNull().default(false),
  /** seconds: when it was published, and when it was last moved to the top */
  addtime: integer().notNull().$defaultFn(now),
  refreshed: integer().notNull().$defaultFn(now),
}, table => [index('materials_gid').on(table.gid)])

export const materialCategories = sqliteTable('material_categories', {
  id: integer().primaryKey(),
  gid: integer().notNull(),
  name: text().notNull(),
  place: integer().notNull().default(0),
}, table => [index('material_categories_gid').on(table.gid)])

export type MaterialRow = typeof materials.$inferSelect

export const tables = [materials, materialCategories]

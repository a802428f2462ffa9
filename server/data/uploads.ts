import { randomInt } from 'node:crypto'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

const MIN_RANDOM_ID = 2 ** 46

/**
 * Whether the id is random. Uploads of older versions and of sample members have small ids, which also occur in other
 * tables.
 */
export const hasRandomId = (id: number) => id >= MIN_RANDOM_ID

/** Files that members have uploaded. */
export const uploads = sqliteTable('uploads', {
  /** random and very large, so that it can be recognized in any column of any table, see site/unusedUploads.ts */
  id: integer().primaryKey().$defaultFn(() => randomInt(MIN_RANDOM_ID, 2 * MIN_RANDOM_ID)),
  /** 0 for a visitor who is about to register */
  uid: integer().notNull(),
  /** the name in the folder of uploads, or the address of a sample file */
  path: text().notNull(),
  /** of a picture or a video, in pixels */
  width: integer().notNull().default(0),
  height: integer().notNull().default(0),
  /** path of a video's poster */
  poster: text().notNull().default(''),
}, table => [index('uploads_path').on(table.path)])

export type Upload = typeof uploads.$inferSelect

export const tables = [uploads]

import { randomInt } from 'node:crypto'
import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

const MIN_RANDOM_ID = 2 ** 46

/** Those of older versions have ids like every other row. */
export const hasRandomId = (id: number) => id >= MIN_RANDOM_ID

/** The files that members have sent. */
export const uploads = sqliteTable('uploads', {
  /** far from every other number, so that in any column one can tell whether it is an upload */
  id: integer().primaryKey().$defaultFn(() => randomInt(MIN_RANDOM_ID, 2 * MIN_RANDOM_ID)),
  /** 0 for a visitor who is about to register */
  uid: integer().notNull(),
  /** the name in the folder of uploads, or the address of a sample */
  path: text().notNull(),
  /** of a picture or a video, in pixels */
  width: integer().notNull().default(0),
  height: integer().notNull().default(0),
  /** path of the picture that stands for a video */
  poster: text().notNull().default(''),
}, table => [index('uploads_path').on(table.path)])

export type Upload = typeof uploads.$inferSelect

export const tables = [uploads]

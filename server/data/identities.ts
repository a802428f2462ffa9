import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** Verified names of members. */
export const identities = sqliteTable('identities', {
  uid: integer().primaryKey(),
  /** 0 in review, 1 passed, 2 refused */
  status: integer().notNull().default(0),
  /** "mainland", "hongkong", "macau" or "passport" */
  region: text().notNull().default('mainland'),
  name: text().notNull(),
  idcard: text().notNull(),
  /** photos of the document's front and back, and of the member holding it: paths of uploads */
  idcardz: text().notNull().default(''),
  idcardf: text().notNull().default(''),
  idcards: text().notNull().default(''),
  /** why it was refused */
  checknote: text().notNull().default(''),
  /** seconds; 0 until it is decided */
  checktime: integer().notNull().default(0),
  addtime: integer().notNull(),
}, table => [index('identities_idcard').on(table.idcard)])

/** Members who must pass a face check before their real name is accepted. */
export const requiredFaceChecks = sqliteTable('face_duties', {
  uid: integer().primaryKey(),
  /** whether the fee of the next check is paid */
  paid: integer({ mode: 'boolean' }).notNull().default(false),
})

export type Identity = typeof identities.$inferSelect

export const tables = [identities, requiredFaceChecks]

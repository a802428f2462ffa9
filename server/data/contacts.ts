import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/** At which version of a member's list of friends somebody's row last changed, or went. */
export const contactChanges = sqliteTable('contact_changes', {
  uid: integer().notNull(),
  fuid: integer().notNull(),
  ver: integer().notNull(),
}, table => [
  primaryKey({ columns: [table.uid, table.fuid] }),
  index('contact_changes_uid_ver').on(table.uid, table.ver),
  index('contact_changes_fuid').on(table.fuid),
])

/** Who may see a member's phone number or WeChat code. */
export const contactPermissions = sqliteTable('contact_permissions', {
  /** whose it is */
  uid: integer().notNull(),
  fuid: integer().notNull(),
  kind: text({ enum: ['phone', 'wechat'] }).notNull(),
}, table => [primaryKey({ columns: [table.uid, table.fuid, table.kind] })])

export const tables = [contactChanges, contactPermissions]

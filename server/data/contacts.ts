import { index, integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core'

/**
 * The version of a member's friend list in which a friend was last changed or removed, so that phones load only newer
 * changes.
 */
export const contactChanges = sqliteTable('contact_changes', {
  uid: integer().notNull(),
  fuid: integer().notNull(),
  ver: integer().notNull(),
}, table => [
  primaryKey({ columns: [table.uid, table.fuid] }),
  index('contact_changes_uid_ver').on(table.uid, table.ver),
  index('contact_changes_fuid').on(table.fuid),
])

/** Permissions to see a member's phone number or WeChat id. */
export const contactPermissions = sqliteTable('contact_permissions', {
  /** the member whose contact data it is */
  uid: integer().notNull(),
  fuid: integer().notNull(),
  kind: text({ enum: ['phone', 'wechat'] }).notNull(),
}, table => [primaryKey({ columns: [table.uid, table.fuid, table.kind] })])

export const tables = [contactChanges, contactPermissions]

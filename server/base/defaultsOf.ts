import { getTableColumns } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'

/** The default values of a table's columns, for members who have no row yet. */
export function defaultsOf<Table extends SQLiteTable>(table: Table): Omit<Table['$inferSelect'], 'uid'> {
  return Object.fromEntries(Object.entries(getTableColumns(table)).map(([name, column]) => [name, column.default ?? null])) as Omit<Table['$inferSelect'], 'uid'>
}

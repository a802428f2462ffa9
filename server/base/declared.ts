import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { getTableColumns } from 'drizzle-orm'

export interface DeclaredTable {
  table: SQLiteTable
  /** Rows that the table has when it is made; never written again. */
  samples?: () => Record<string, unknown>[]
}

/** Holds the sample rows to the columns of their table. */
export function declare<Table extends SQLiteTable>(table: Table, samples?: () => Table['$inferInsert'][]): DeclaredTable {
  return { table, samples }
}

/** What a row holds that says nothing but whose it is: nobody needs one before something is written. */
export function defaultsOf<Table extends SQLiteTable>(table: Table): Omit<Table['$inferSelect'], 'uid'> {
  return Object.fromEntries(Object.entries(getTableColumns(table)).map(([name, column]) => [name, column.default ?? null])) as Omit<Table['$inferSelect'], 'uid'>
}

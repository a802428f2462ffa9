import type { SQLiteTable } from 'drizzle-orm/sqlite-core'

export interface DeclaredTable {
  table: SQLiteTable
  /** Rows that the table has when it is made; never written again. */
  samples?: () => Record<string, unknown>[]
}

/** Holds the sample rows to the columns of their table. */
export function declare<Table extends SQLiteTable>(table: Table, samples?: () => Table['$inferInsert'][]): DeclaredTable {
  return { table, samples }
}

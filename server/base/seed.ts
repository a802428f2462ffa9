import type { SQLiteTable } from 'drizzle-orm/sqlite-core'

export interface Seed {
  table: SQLiteTable
  rows: () => Record<string, unknown>[]
}

/** Sample rows, written only when the table is created. */
export const seed = <Table extends SQLiteTable>(table: Table, rows: () => Table['$inferInsert'][]): Seed => ({ table, rows })

import type { SQLiteTable } from 'drizzle-orm/sqlite-core'

export interface Seed {
  table: SQLiteTable
  rows: () => Record<string, unknown>[]
}

/** The rows that a table starts with. They are written when the table is created, and never again. */
export const seed = <Table extends SQLiteTable>(table: Table, rows: () => Table['$inferInsert'][]): Seed => ({ table, rows })

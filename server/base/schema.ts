import type { Database } from 'better-sqlite3'
import { is } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import { getTableConfig, SQLiteColumn as Column } from 'drizzle-orm/sqlite-core'

const quote = (name: string) => `"${name}"`

/**
 * Every NOT NULL column gets a default, so that it can be added to a table that has rows, and left out by older
 * versions.
 */
function defaultOf(column: SQLiteColumn): string {
  const value: unknown = column.default === undefined ? undefined : column.mapToDriverValue(column.default)
  if (typeof value === 'string')
    return `'${value.replaceAll('\'', '\'\'')}'`
  return value === undefined ? { json: '\'null\'', string: '\'\'' }[column.dataType as string] ?? '0' : String(value)
}

const columnSql = (column: SQLiteColumn) => `${quote(column.name)} ${column.getSQLType()}${column.notNull ? ` NOT NULL DEFAULT ${defaultOf(column)}` : ''}`

/** AUTOINCREMENT keeps the database from giving the id of a deleted row to a new one. */
function createTable(table: SQLiteTable): string {
  const { name, columns, primaryKeys } = getTableConfig(table)
  const key = primaryKeys[0]?.columns.map(column => quote(column.name)).join(', ')
  const lines = columns.map((column) => {
    if (!column.primary)
      return columnSql(column)
    return `${quote(column.name)} ${column.getSQLType()} PRIMARY KEY${column.getSQLType() === 'integer' ? ' AUTOINCREMENT' : ' NOT NULL'}`
  })
  return `CREATE TABLE ${quote(name)} (${[...lines, ...key ? [`PRIMARY KEY (${key})`] : []].join(', ')})`
}

/** A column of an older version whose values have moved to other columns. */
export interface FormerColumn {
  table: SQLiteTable
  name: string
  /** the assignments of an UPDATE that carry its values over */
  carryOver: string
}

const columnNames = (client: Database, table: string) => new Set((client.pragma(`table_info(${quote(table)})`) as { name: string }[]).map(column => column.name))

/** Carries the values over and drops the column, so that this happens only once. */
export function replaceColumn(client: Database, { table, name, carryOver }: FormerColumn) {
  const tableName = getTableConfig(table).name
  if (columnNames(client, tableName).has(name))
    client.exec(`UPDATE ${quote(tableName)} SET ${carryOver}; ALTER TABLE ${quote(tableName)} DROP COLUMN ${quote(name)}`)
}

/** Creates the table, or the columns and indexes that it lacks. Returns true when the table is new. */
export function ensureTable(client: Database, table: SQLiteTable): boolean {
  const { name, columns, indexes } = getTableConfig(table)
  const known = columnNames(client, name)
  if (!known.size)
    client.exec(createTable(table))
  else
    columns.filter(column => !known.has(column.name)).forEach(column => client.exec(`ALTER TABLE ${quote(name)} ADD COLUMN ${columnSql(column)}`))

  for (const { config } of indexes) {
    const over = config.columns.map((column) => {
      if (!is(column, Column))
        throw new Error(`The index ${config.name} may only name columns`)
      return quote(column.name)
    })
    client.exec(`CREATE ${config.unique ? 'UNIQUE ' : ''}INDEX IF NOT EXISTS ${quote(config.name)} ON ${quote(name)} (${over.join(', ')})`)
  }
  return !known.size
}

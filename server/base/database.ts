import type { SQL } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { DeclaredTable } from './declared'
import type { SocketEvent } from './outbox'
import { mkdirSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Client from 'better-sqlite3'
import { and, count, eq, getTableColumns, getTableName, sql } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/better-sqlite3'
import { Outbox } from './outbox'
import { ensureTable } from './schema'
import { outboxTables } from './waitingEvents'

type Row<Table extends SQLiteTable> = Table['$inferSelect']

/** Values that some columns have. */
type Match<Table extends SQLiteTable> = Partial<Row<Table>>

type Lookup = 'find' | 'rows' | 'count'

function matching(table: SQLiteTable, names: string[], valueOf: (name: string) => unknown): SQL | undefined {
  const columns: Record<string, SQLiteColumn> = getTableColumns(table)
  return and(...names.map(name => eq(columns[name]!, valueOf(name))))
}

/**
 * Everything that a restart must not lose, and the way to the members' phones. The short methods look rows up by
 * what their columns hold; `db` is there for everything else that SQL can do.
 */
export class Data {
  readonly db
  readonly outbox: Outbox
  /** where uploaded files are kept */
  readonly uploads: string
  private readonly client
  /** statements by what they look up, since building one takes longer than running it */
  private readonly lookups = new Map<string, { all: (match: Record<string, unknown>) => unknown[] }>()
  /** what waits for the end of the transaction that runs */
  private afterwards?: (() => void)[]

  /** Without a folder, everything ends with the process. */
  constructor(tables: DeclaredTable[], folder?: string) {
    this.uploads = folder ? join(folder, 'uploads') : mkdtempSync(join(tmpdir(), 'orvane-'))
    mkdirSync(this.uploads, { recursive: true, mode: 0o700 })
    this.client = new Client(folder ? join(folder, 'orvane.db') : ':memory:')
    this.client.pragma('journal_mode = WAL')
    this.db = drizzle(this.client)
    this.transaction(() => {
      for (const { table, samples } of [...tables, ...outboxTables]) {
        const rows = ensureTable(this.client, table) ? samples?.() ?? [] : []
        if (rows.length)
          this.db.insert(table).values(rows).run()
      }
    })
    this.outbox = new Outbox(this)
  }

  close() {
    this.client.close()
  }

  /**
   * All or nothing: an error takes back every change. Within another transaction it is a part of that one, and an
   * asynchronous piece of work can't be one, since others would write in between.
   */
  transaction<Result>(work: () => Result): Result {
    if (this.afterwards)
      return work()
    const afterwards: (() => void)[] = this.afterwards = []
    let result: Result
    try {
      result = this.client.transaction(() => {
        const result = work()
        if (result instanceof Promise)
          throw new TypeError('A transaction can\'t wait: await first, then write')
        return result
      })() as Result
    }
    finally {
      this.afterwards = undefined
    }
    afterwards.forEach(action => action())
    return result
  }

  /** Runs what can't be taken back once the changes that led to it are safe. */
  afterCommit(action: () => void) {
    if (this.afterwards)
      this.afterwards.push(action)
    else
      action()
  }

  find<Table extends SQLiteTable>(table: Table, match: Match<Table>): Row<Table> | undefined {
    return this.lookUp('find', table, match)[0] as Row<Table> | undefined
  }

  /** In the order of their keys. */
  rows<Table extends SQLiteTable>(table: Table, match: Match<Table> = {}): Row<Table>[] {
    return this.lookUp('rows', table, match) as Row<Table>[]
  }

  count<Table extends SQLiteTable>(table: Table, match: Match<Table> = {}): number {
    return (this.lookUp('count', table, match)[0] as { count: number }).count
  }

  add<Table extends SQLiteTable>(table: Table, row: Table['$inferInsert']): Row<Table> {
    return this.db.insert(table).values(row).returning().get() as Row<Table>
  }

  /** Gives the number of rows that it changed. */
  change<Table extends SQLiteTable>(table: Table, match: Match<Table>, changes: Match<Table>): number {
    return this.db.update(table).set(changes as never).where(this.only(table, match)).run().changes
  }

  remove<Table extends SQLiteTable>(table: Table, match: Match<Table>): number {
    return this.db.delete(table).where(this.only(table, match)).run().changes
  }

  /** Delivers an event to a member's phone, now or when it is back. */
  push(uid: number, event: SocketEvent) {
    this.outbox.push(uid, event)
  }

  /** Delivers an event that only counts now: a member who isn't connected never gets it. */
  signal(uid: number, event: SocketEvent) {
    this.outbox.signal(uid, event)
  }

  isOnline(uid: number) {
    return this.outbox.isOnline(uid)
  }

  /** A forgotten condition must not reach every row. */
  private only(table: SQLiteTable, match: Record<string, unknown>) {
    const names = Object.keys(match)
    if (!names.length || names.some(name => match[name] === undefined))
      throw new TypeError(`Which rows of ${getTableName(table)}?`)
    return matching(table, names, name => match[name])
  }

  private lookUp(kind: Lookup, table: SQLiteTable, match: Record<string, unknown>): unknown[] {
    const names = Object.keys(match)
    const key = [kind, getTableName(table), ...names].join(' ')
    let lookup = this.lookups.get(key)
    if (!lookup) {
      const columns: Record<string, SQLiteColumn> = getTableColumns(table)
      const where = matching(table, names, name => sql.param(sql.placeholder(name), columns[name]))
      const query = kind === 'count' ? this.db.select({ count: count() }).from(table) : this.db.select().from(table)
      const found = query.where(where)
      lookup = { find: () => found.limit(1), rows: () => found.orderBy(sql`rowid`), count: () => found }[kind]().prepare()
      this.lookups.set(key, lookup)
    }
    const columns: Record<string, SQLiteColumn> = getTableColumns(table)
    return lookup.all(Object.fromEntries(names.map(name => [name, columns[name]!.mapToDriverValue(match[name])])))
  }
}

import type { SQL } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Seed } from './seed'
import type { SocketEvent } from './outbox'
import { mkdirSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import Client from 'better-sqlite3'
import { and, count, eq, getTableColumns, getTableName, sql } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/better-sqlite3'
import { codeOf, logErrors } from './errors'
import { Outbox } from './outbox'
import { ensureTable } from './schema'
import { outboxTables } from './waitingEvents'

type Row<Table extends SQLiteTable> = Table['$inferSelect']

/** Values that some columns have. */
type Match<Table extends SQLiteTable> = Partial<Row<Table>>

/** ms that work waits while another process, such as a backup, holds the database, and between two looks at it */
const LOCK_TIMEOUT = 30_000
const LOCK_POLL_INTERVAL = 50

type Lookup = 'find' | 'rows' | 'count'

function whereEquals(table: SQLiteTable, names: string[], valueOf: (name: string) => unknown): SQL | undefined {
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
  /** hears the values of every statement */
  onQueryValues?: (values: unknown[]) => void
  /** statements by what they look up, since building one takes longer than running it */
  private readonly preparedLookups = new Map<string, { all: (match: Record<string, unknown>) => unknown[] }>()
  /** what waits for the end of the transaction that runs */
  private afterCommitActions?: (() => void)[]
  /** ends when another process no longer holds the database; whoever waits goes on in turn */
  private lockRelease?: Promise<void>

  /** Without a folder, everything ends with the process. */
  constructor(tables: SQLiteTable[], seeds: Seed[], folder?: string) {
    this.uploads = folder ? join(folder, 'uploads') : mkdtempSync(join(tmpdir(), 'orvane-'))
    mkdirSync(this.uploads, { recursive: true, mode: 0o700 })
    this.client = new Client(folder ? join(folder, 'orvane.db') : ':memory:')
    this.client.pragma(`busy_timeout = ${LOCK_TIMEOUT}`)
    this.client.pragma('journal_mode = WAL')
    this.db = drizzle(this.client, { logger: { logQuery: (_, values) => this.onQueryValues?.(values) } })
    this.transaction(() => {
      const created = new Set([...tables, ...outboxTables].filter(table => ensureTable(this.client, table)))
      for (const { table, rows } of seeds.filter(({ table }) => created.has(table)))
        this.db.insert(table).values(rows()).run()
    })
    // From here on others are served while somebody waits.
    this.client.pragma('busy_timeout = 0')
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
    return this.afterCommitActions ? work() : this.runTransaction('BEGIN IMMEDIATE', work)
  }

  /**
   * The same for whoever can wait: while another process holds the database, the work comes later, and what `onlyReads`
   * is done at once. Handlers that don't wait for anything run in one already.
   */
  async whenFree<Result>(work: () => Result, onlyReads = false): Promise<Result> {
    for (const end = Date.now() + LOCK_TIMEOUT; ;) {
      try {
        if (!this.lockRelease)
          return this.transaction(work)
      }
      catch (error) {
        if (codeOf(error) !== 'SQLITE_BUSY' || Date.now() > end)
          throw error
      }
      try {
        if (onlyReads)
          return this.readOnlyTransaction(work)
      }
      catch (error) {
        if (codeOf(error) !== 'SQLITE_READONLY')
          throw error
        onlyReads = false
      }
      await (this.lockRelease ??= this.waitForRelease())
    }
  }

  /** For what no request waits for, such as a timer: an error is logged. */
  async inBackground(name: string, work: () => void) {
    await this.whenFree(work).catch((error: unknown) => console.error(`${name} failed`, error))
  }

  /** Runs what can't be taken back once the changes that led to it are safe. */
  afterCommit(action: () => void) {
    if (this.afterCommitActions)
      this.afterCommitActions.push(action)
    else
      logErrors('What follows a change', action)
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
    return this.transaction(() => this.db.insert(table).values(row).returning().get() as Row<Table>)
  }

  /** Gives the number of rows that it changed. */
  change<Table extends SQLiteTable>(table: Table, match: Match<Table>, changes: Match<Table>): number {
    return this.transaction(() => this.db.update(table).set(changes as never).where(this.conditionFor(table, match)).run().changes)
  }

  remove<Table extends SQLiteTable>(table: Table, match: Match<Table>): number {
    return this.transaction(() => this.db.delete(table).where(this.conditionFor(table, match)).run().changes)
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

  /** Asks for the lock before anything else: the driver loses later changes when a single statement meets a foreign one. */
  private runTransaction<Result>(begin: string, work: () => Result): Result {
    this.client.exec(begin)
    const afterwards: (() => void)[] = this.afterCommitActions = []
    let result: Result
    try {
      result = work()
      if (result instanceof Promise)
        throw new TypeError('A transaction can\'t wait: await first, then write')
      this.client.exec('COMMIT')
    }
    catch (error) {
      // A full disk has taken it back already.
      if (this.client.inTransaction)
        this.client.exec('ROLLBACK')
      throw error
    }
    finally {
      this.afterCommitActions = undefined
    }
    afterwards.forEach(action => logErrors('What follows a change', action))
    return result
  }

  private readOnlyTransaction<Result>(work: () => Result): Result {
    this.client.pragma('query_only = ON')
    try {
      return this.runTransaction('BEGIN', work)
    }
    finally {
      this.client.pragma('query_only = OFF')
    }
  }

  private async waitForRelease() {
    for (const end = Date.now() + LOCK_TIMEOUT; this.isLocked() && Date.now() < end;)
      await sleep(LOCK_POLL_INTERVAL)
    this.lockRelease = undefined
  }

  private isLocked(): boolean {
    try {
      this.transaction(() => {})
      return false
    }
    catch (error) {
      return codeOf(error) === 'SQLITE_BUSY'
    }
  }

  /** A forgotten condition must not reach every row. */
  private conditionFor(table: SQLiteTable, match: Record<string, unknown>) {
    const names = Object.keys(match)
    if (!names.length || names.some(name => match[name] === undefined))
      throw new TypeError(`Which rows of ${getTableName(table)}?`)
    return whereEquals(table, names, name => match[name])
  }

  private lookUp(kind: Lookup, table: SQLiteTable, match: Record<string, unknown>): unknown[] {
    const names = Object.keys(match)
    const key = [kind, getTableName(table), ...names].join(' ')
    let lookup = this.preparedLookups.get(key)
    if (!lookup) {
      const columns: Record<string, SQLiteColumn> = getTableColumns(table)
      const where = whereEquals(table, names, name => sql.param(sql.placeholder(name), columns[name]))
      const query = kind === 'count' ? this.db.select({ count: count() }).from(table) : this.db.select().from(table)
      const found = query.where(where)
      lookup = { find: () => found.limit(1), rows: () => found.orderBy(sql`rowid`), count: () => found }[kind]().prepare()
      this.preparedLookups.set(key, lookup)
    }
    const columns: Record<string, SQLiteColumn> = getTableColumns(table)
    return lookup.all(Object.fromEntries(names.map(name => [name, columns[name]!.mapToDriverValue(match[name])])))
  }
}

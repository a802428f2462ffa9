import { mkdirSync, mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import Client from 'better-sqlite3'
import type { SQL } from 'drizzle-orm'
import { and, count, eq, getTableColumns, getTableName, sql } from 'drizzle-orm'
import { drizzle } from 'drizzle-orm/better-sqlite3'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import { codeOf, logErrors } from './errors'
import type { SocketEvent } from './outbox'
import { Outbox } from './outbox'
import type { FormerColumn } from './schema'
import { ensureTable, replaceColumn } from './schema'
import type { Seed } from './seed'
import { outboxTables } from './waitingEvents'

type Row<Table extends SQLiteTable> = Table['$inferSelect']

/** Rows match when these columns have these values. */
type Match<Table extends SQLiteTable> = Partial<Row<Table>>

/** ms that work waits at most while another process, such as a backup, locks the database, and between two attempts */
const LOCK_TIMEOUT = 30_000
const LOCK_POLL_INTERVAL = 50

type Lookup = 'find' | 'rows' | 'count'

function whereEquals(table: SQLiteTable, names: string[], valueOf: (name: string) => unknown): SQL | undefined {
  const columns: Record<string, SQLiteColumn> = getTableColumns(table)
  return and(...names.map(name => eq(columns[name]!, valueOf(name))))
}

/**
 * The database and the outbox of socket events. The short methods find rows by the values of their columns; `db` is
 * there for all other queries.
 */
export class Data {
  readonly db
  readonly outbox: Outbox
  /** the folder of uploaded files */
  readonly uploads: string
  private readonly client
  /** called with the parameters of every statement */
  onQueryValues?: (values: unknown[]) => void
  /** prepared statements, since building one takes longer than running it */
  private readonly preparedLookups = new Map<string, { all: (match: Record<string, unknown>) => unknown[] }>()
  /** set while a transaction runs */
  private afterCommitActions?: (() => void)[]
  /** resolves when another process has released its lock; waiting work then continues in its order */
  private lockRelease?: Promise<void>

  /** Without a folder, the data is in memory and lost when the process ends. */
  constructor(tables: SQLiteTable[], seeds: Seed[], formerColumns: FormerColumn[], folder?: string) {
    this.uploads = folder ? join(folder, 'uploads') : mkdtempSync(join(tmpdir(), 'orvane-'))
    mkdirSync(this.uploads, { recursive: true, mode: 0o700 })
    this.client = new Client(folder ? join(folder, 'orvane.db') : ':memory:')
    this.client.pragma(`busy_timeout = ${LOCK_TIMEOUT}`)
    this.client.pragma('journal_mode = WAL')
    this.db = drizzle(this.client, { logger: { logQuery: (_, values) => this.onQueryValues?.(values) } })
    this.transaction(() => {
      const created = new Set([...tables, ...outboxTables].filter(table => ensureTable(this.client, table)).map(getTableName))
      formerColumns.forEach(column => replaceColumn(this.client, column))
      for (const { table, rows } of seeds) {
        if (created.has(getTableName(table)))
          this.db.insert(table).values(rows()).run()
      }
    })
    // Only the start may block. From here on `whenFree` waits without blocking other requests.
    this.client.pragma('busy_timeout = 0')
    this.outbox = new Outbox(this)
  }

  close() {
    this.client.close()
  }

  /**
   * Rolls back every change when `work` throws. A nested call joins the outer transaction. `work` can't be
   * asynchronous, since other requests would write into the same transaction.
   */
  transaction<Result>(work: () => Result): Result {
    return this.afterCommitActions ? work() : this.runTransaction('BEGIN IMMEDIATE', work)
  }

  /**
   * A transaction that waits while another process locks the database; with `onlyReads` it starts at once. Synchronous
   * handlers run in such a transaction already.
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

  /** For work outside of requests, such as timers: an error is logged under this name. */
  async inBackground(name: string, work: () => void) {
    await this.whenFree(work).catch((error: unknown) => console.error(`${name} failed`, error))
  }

  /** Runs an action that can't be rolled back, such as sending an event, once the current transaction is committed. */
  afterCommit(action: () => void) {
    if (this.afterCommitActions)
      this.afterCommitActions.push(action)
    else
      logErrors('An action after a commit', action)
  }

  find<Table extends SQLiteTable>(table: Table, match: Match<Table>): Row<Table> | undefined {
    return this.lookUp('find', table, match)[0] as Row<Table> | undefined
  }

  /** Ordered by their keys. */
  rows<Table extends SQLiteTable>(table: Table, match: Match<Table> = {}): Row<Table>[] {
    return this.lookUp('rows', table, match) as Row<Table>[]
  }

  count<Table extends SQLiteTable>(table: Table, match: Match<Table> = {}): number {
    return (this.lookUp('count', table, match)[0] as { count: number }).count
  }

  add<Table extends SQLiteTable>(table: Table, row: Table['$inferInsert']): Row<Table> {
    return this.transaction(() => this.db.insert(table).values(row).returning().get() as Row<Table>)
  }

  /** Returns the number of changed rows. */
  change<Table extends SQLiteTable>(table: Table, match: Match<Table>, changes: Match<Table>): number {
    return this.transaction(() => this.db.update(table).set(changes as never).where(this.conditionFor(table, match)).run().changes)
  }

  remove<Table extends SQLiteTable>(table: Table, match: Match<Table>): number {
    return this.transaction(() => this.db.delete(table).where(this.conditionFor(table, match)).run().changes)
  }

  /** Sends an event to a member's phone, or keeps it until the phone connects again. */
  push(uid: number, event: SocketEvent) {
    this.outbox.push(uid, event)
  }

  /** Sends an event only if the member is connected. */
  signal(uid: number, event: SocketEvent) {
    this.outbox.signal(uid, event)
  }

  isOnline(uid: number) {
    return this.outbox.isOnline(uid)
  }

  /**
   * Takes the lock first: when a later statement found the database locked, the driver would lose the changes after it.
   */
  private runTransaction<Result>(begin: string, work: () => Result): Result {
    this.client.exec(begin)
    const afterwards: (() => void)[] = this.afterCommitActions = []
    let result: Result
    try {
      result = work()
      if (result instanceof Promise)
        throw new TypeError('A transaction can\'t be asynchronous: await first, then write')
      this.client.exec('COMMIT')
    }
    catch (error) {
      // When the disk is full, the database has rolled back by itself.
      if (this.client.inTransaction)
        this.client.exec('ROLLBACK')
      throw error
    }
    finally {
      this.afterCommitActions = undefined
    }
    afterwards.forEach(action => logErrors('An action after a commit', action))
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

  /** Throws when a value is missing, since the statement would change every row. */
  private conditionFor(table: SQLiteTable, match: Record<string, unknown>) {
    const names = Object.keys(match)
    if (!names.length || names.some(name => match[name] === undefined))
      throw new TypeError(`A condition for ${getTableName(table)} has no value`)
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

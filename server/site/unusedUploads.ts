import { rmSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate as yieldToRequests } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import type { Data } from '../base/database'
import { DAY } from '../base/dates'
import { hasRandomId, uploads } from '../data/uploads'

/** milliseconds after which an unused file is removed */
const MIN_AGE = DAY * 1000
/** milliseconds */
const CLEANUP_INTERVAL = 60 * 60_000
/** rows that are read before other requests get their turn */
const ROWS_PER_READ = 200

/** A reference to an upload in any column: the name of its file, also within an address or HTML, or its id. */
const uploadReference = /[\da-f]{8}-[\da-f-]{27}\.\w+|\d{14,15}/g

async function oldFiles(folder: string): Promise<string[]> {
  const old: string[] = []
  for (const name of (await readdir(folder)).filter(name => /^[\da-f-]{36}\.\w+$/.test(name))) {
    const { mtimeMs } = await stat(join(folder, name)).catch(() => ({ mtimeMs: Infinity }))
    if (mtimeMs < Date.now() - MIN_AGE)
      old.push(name)
  }
  return old
}

/** Reads every value of all other tables, so that there is no list of columns to maintain. */
async function readAllValues(data: Data, onValues: (values: unknown[]) => void) {
  const tables = data.db.values<[string]>(sql`SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name <> 'uploads'`)
  for (const [table] of tables) {
    let rows: unknown[][] = []
    let last = -1
    do {
      rows = data.db.values(sql`SELECT rowid, * FROM ${sql.identifier(table)} WHERE rowid > ${last} ORDER BY rowid LIMIT ${ROWS_PER_READ}`)
      rows.forEach(onValues)
      last = Number(rows.at(-1)?.[0])
      await yieldToRequests()
    } while (rows.length === ROWS_PER_READ)
  }
}

/** Removes files that are older than a day and that no row refers to. */
export async function removeUnusedUploads(data: Data) {
  const old = await oldFiles(data.uploads)
  const used = new Set<string>()
  const addReferences = (values: unknown[]) => values.forEach(value => String(value).match(uploadReference)?.forEach(reference => used.add(reference)))
  // Also notes what other requests write in the meantime.
  data.onQueryValues = addReferences
  try {
    await readAllValues(data, addReferences)
    const isOld = new Set(old)
    for (const { id, path, poster } of data.rows(uploads)) {
      if (used.has(String(id)) || !hasRandomId(id))
        used.add(path)
      if (poster && (used.has(path) || !isOld.has(path)))
        used.add(poster)
    }
    for (const name of old) {
      await yieldToRequests()
      await data.whenFree(() => {
        if (used.has(name))
          return
        data.remove(uploads, { path: name })
        data.afterCommit(() => rmSync(join(data.uploads, name), { force: true }))
      })
    }
  }
  finally {
    data.onQueryValues = undefined
  }
}

/** Removes unused uploads once an hour. */
export class UploadCleanup {
  private next = 0

  removeWhenDue(data: Data) {
    if (Date.now() < this.next)
      return
    this.next = Date.now() + CLEANUP_INTERVAL
    removeUnusedUploads(data).catch((error: unknown) => console.error('Removing unused uploads failed:', error))
  }
}

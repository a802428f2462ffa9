import type { Data } from '../base/database'
import { rmSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { setImmediate as othersFirst } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import { hasRandomId, uploads } from '../data/uploads'

const DAY = 86_400_000
const CLEANUP_INTERVAL = 60 * 60_000
/** rows that are read in one go */
const ROWS_PER_READ = 200

/** An upload as a column may name it: by its file, also within an address or HTML, or by its id. */
const uploadReference = /[\da-f]{8}-[\da-f-]{27}\.\w+|\d{14,15}/g

async function oldFiles(folder: string): Promise<string[]> {
  const old: string[] = []
  for (const name of (await readdir(folder)).filter(name => /^[\da-f-]{36}\.\w+$/.test(name))) {
    const { mtimeMs } = await stat(join(folder, name)).catch(() => ({ mtimeMs: Infinity }))
    if (mtimeMs < Date.now() - DAY)
      old.push(name)
  }
  return old
}

/** Every value of every other table, whatever it is there for: no list of columns has to be kept. */
async function readAllValues(data: Data, hear: (values: unknown[]) => void) {
  const tables = data.db.values<[string]>(sql`SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' AND name <> 'uploads'`)
  for (const [table] of tables) {
    let rows: unknown[][] = []
    let last = -1
    do {
      rows = data.db.values(sql`SELECT rowid, * FROM ${sql.identifier(table)} WHERE rowid > ${last} ORDER BY rowid LIMIT ${ROWS_PER_READ}`)
      rows.forEach(hear)
      last = Number(rows.at(-1)?.[0])
      await othersFirst()
    } while (rows.length === ROWS_PER_READ)
  }
}

/** Removes the files that have been there for a day and that nothing refers to. */
export async function removeUnusedUploads(data: Data) {
  const old = await oldFiles(data.uploads)
  const named = new Set<string>()
  const hear = (values: unknown[]) => values.forEach(value => String(value).match(uploadReference)?.forEach(name => named.add(name)))
  // What somebody writes meanwhile counts too.
  data.onQueryValues = hear
  try {
    await readAllValues(data, hear)
    const isOld = new Set(old)
    for (const { id, path, poster } of data.rows(uploads)) {
      if (named.has(String(id)) || !hasRandomId(id))
        named.add(path)
      if (poster && (named.has(path) || !isOld.has(path)))
        named.add(poster)
    }
    for (const name of old) {
      await othersFirst()
      await data.whenFree(() => {
        if (named.has(name))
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

/** Looks after them from time to time. */
export class UploadCleanup {
  private next = 0

  removeWhenDue(data: Data) {
    if (Date.now() < this.next)
      return
    this.next = Date.now() + CLEANUP_INTERVAL
    removeUnusedUploads(data).catch((error: unknown) => console.error('Unused uploads stay', error))
  }
}

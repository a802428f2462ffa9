import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { Data } from '../base/database'
import { exportsIn } from '../base/exportsIn'
import type { FormerColumn } from '../base/schema'
import type { Seed } from '../base/seed'

/**
 * The `tables` and `formerColumns` of all files here, and the `seeds` of those in samples/. Missing tables are created
 * when the server starts.
 */
const tables = [...(await exportsIn<SQLiteTable[]>(new URL('.', import.meta.url), 'tables')).values()].flat()
const formerColumns = [...(await exportsIn<FormerColumn[]>(new URL('.', import.meta.url), 'formerColumns')).values()].flat()
const seeds = [...(await exportsIn<Seed[]>(new URL('samples/', import.meta.url), 'seeds')).values()].flat()

/** Without a folder, the data is in memory and lost when the process ends. */
export const openData = (folder?: string) => new Data(tables, seeds, formerColumns, folder)

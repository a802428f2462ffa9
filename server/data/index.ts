import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import type { Seed } from '../base/seed'
import { Data } from '../base/database'
import { exportsIn } from '../base/exportsIn'

/** Every file here may export `tables`, and those in samples/ `seeds`. Missing tables are created when the server starts. */
const tables = [...(await exportsIn<SQLiteTable[]>(new URL('.', import.meta.url), 'tables')).values()].flat()
const seeds = [...(await exportsIn<Seed[]>(new URL('samples/', import.meta.url), 'seeds')).values()].flat()

/** Without a folder, everything ends with the process. */
export const openData = (folder?: string) => new Data(tables, seeds, folder)

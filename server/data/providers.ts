import type { Data } from '../base/database'
import { integer, sqliteTable } from 'drizzle-orm/sqlite-core'
import { declare } from '../base/declared'

/** Members who trade the site's credit. */
export const providers = sqliteTable('providers', { uid: integer().primaryKey() })

export const tables = [declare(providers)]

export const isProvider = (data: Data, uid: number) => data.find(providers, { uid }) !== undefined

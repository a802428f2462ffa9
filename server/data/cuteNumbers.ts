import { index, integer, sqliteTable, text } from 'drizzle-orm/sqlite-core'
import { declare } from '../base/declared'

/** Account numbers for sale. */
export const cuteNumbers = sqliteTable('cute_numbers', {
  id: integer().primaryKey(),
  numbers: text().notNull(),
  cents: integer().notNull(),
  /** who has bought it, 0 for nobody */
  uid: integer().notNull().default(0),
}, table => [index('cute_numbers_uid').on(table.uid)])

const offers: [numbers: string, yuan: number][] = [
  ['88888888', 8888],
  ['66666666', 6666],
  ['12345678', 1888],
  ['520131400', 1314],
  ['66778899', 388],
  ['10101010', 288],
  ['20262026', 188],
  ['5201314', 520],
  ['7758258', 168],
  ['1688168', 168],
  ['9988776', 99],
  ['3344520', 88],
  ['8080808', 88],
  ['6006006', 66],
  ['1212121', 58],
  ['2468246', 36],
  ['1357913', 36],
  ['4004400', 18],
  ['5656565', 18],
  ['7070707', 9.9],
  ['3131313', 9.9],
  ['2525252', 6.6],
  ['9191919', 6.6],
]

export const tables = [declare(cuteNumbers, () => offers.map(([numbers, yuan]) => ({ numbers, cents: Math.round(yuan * 100) })))]

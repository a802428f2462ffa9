import type { SQLWrapper } from 'drizzle-orm'
import { sql } from 'drizzle-orm'

/** An SQL condition that ignores case. Every text contains the empty keyword. */
export const containsKeyword = (text: SQLWrapper, keyword: string) => sql`instr(lower(${text}), lower(${keyword})) > 0`

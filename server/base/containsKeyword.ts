import type { SQLWrapper } from 'drizzle-orm'
import { sql } from 'drizzle-orm'

/** Whether a text holds a keyword, in capitals or not. An empty keyword is in every text. */
export const containsKeyword = (text: SQLWrapper, keyword: string) => sql`instr(lower(${text}), lower(${keyword})) > 0`

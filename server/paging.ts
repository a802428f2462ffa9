import type { Call } from './routing'
import { whole } from './routing'

const MAX_PAGE_SIZE = 200

interface Limited<Row> {
  limit: (rows: number) => { all: () => Row[] }
}

interface Batch<Row> {
  list: Row[]
  /** 1 when there are more rows */
  has_more: 0 | 1
}

/** The first rows of a query, for lists that the app continues with a cursor ("before this id") in the `where`. */
export function batch<Row>(query: Limited<Row>, rows: number): Batch<Row> {
  const found = query.limit(rows + 1).all()
  return { list: found.slice(0, rows), has_more: found.length > rows ? 1 : 0 }
}

/**
 * The page that a call asks for with `page`, which starts at 1, and `pagesize`. The query must be ordered by a unique
 * column in the end, so that no row appears on two pages. Replies with other field names, or with a `total`, are
 * built from this one.
 */
export function paged<Row>({ params }: Pick<Call, 'params'>, query: { offset: (rows: number) => Limited<Row> }, rows = 20) {
  const page = Math.max(1, whole(params.page))
  const pagesize = Math.min(MAX_PAGE_SIZE, Math.max(1, whole(params.pagesize) || rows))
  return { ...batch(query.offset((page - 1) * pagesize), pagesize), page, pagesize }
}

/** Lets `paged` take its rows from a list instead of a query. */
export const pagesOf = <Row>(rows: Row[]) => ({ offset: (start: number) => ({ limit: (most: number) => ({ all: () => rows.slice(start, start + most) }) }) })

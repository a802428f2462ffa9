import type { Call } from './routing'
import { whole } from './routing'

const MAX_PAGE_SIZE = 200

interface Limited<Row> {
  limit: (rows: number) => { all: () => Row[] }
}

export interface Batch<Row> {
  list: Row[]
  /** 1 when there are more rows */
  has_more: 0 | 1
}

/** The first rows of a query. For lists that go on "before this id", whose `where` says where to begin. */
export function batch<Row>(query: Limited<Row>, rows: number): Batch<Row> {
  const found = query.limit(rows + 1).all()
  return { list: found.slice(0, rows), has_more: found.length > rows ? 1 : 0 }
}

/**
 * The page that a call asks for with `page`, the first being 1, and `pagesize`. The query's order has to end with a
 * key, so that equal rows keep their places from page to page. Lists that call their rows otherwise, or tell a
 * `total`, put their reply together from this one.
 */
export function paged<Row>({ params }: Pick<Call, 'params'>, query: { offset: (rows: number) => Limited<Row> }, rows = 20) {
  const page = Math.max(1, whole(params.page))
  const pagesize = Math.min(MAX_PAGE_SIZE, Math.max(1, whole(params.pagesize) || rows))
  return { ...batch(query.offset((page - 1) * pagesize), pagesize), page, pagesize }
}

/** Rows that are there already, to be asked for page by page like those of a query. */
export const pagesOf = <Row>(rows: Row[]) => ({ offset: (start: number) => ({ limit: (most: number) => ({ all: () => rows.slice(start, start + most) }) }) })

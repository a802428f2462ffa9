import type { ListPage } from '@/utils/usePagedList'

const FULL_PAGE = 15

/** Of lists whose replies don't say whether there is more. Rows that come without an id are known by their place. */
export function pageRows<Row extends { id?: number | string }>(rows: Row[], page: number, fullPage = FULL_PAGE): ListPage<Row & { id: number | string }> {
  return {
    rows: rows.map((row, index) => ({ ...row, id: row.id ?? `${page}.${index}` })),
    more: rows.length >= fullPage,
  }
}

import type { ContactRenderRow, ContactsBucket } from '@/store/contactsDirectory/contactsDirectory.dto'
import { letterRank } from '@/store/contactsDirectory/format'
import { CONTACT_VIRTUAL_CELL_HEIGHT, planContactDeferredTrim } from './rows'
import { CONTACT_VIRTUAL_EDGE_THRESHOLD_PX, CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX, contactDistanceToAfterEdge } from './viewport'

/*
 * Positions in the complete list. The list always has its full height, with a cell for each friend and each heading. So
 * the loaded rows keep their position when others are loaded or removed.
 */

/** The loaded rows of one revision, with their position. */
export interface PlacedRows {
  revision: string
  buckets: ContactsBucket[]
  rows: ContactRenderRow[]
  /** px; height of all cells above the rows */
  spacerHeight: number
}

export const noRows: PlacedRows = { revision: '', buckets: [], rows: [], spacerHeight: 0 }

/** A range of cells; `to` is exclusive. */
interface CellRange {
  from: number
  to: number
}

/** The visible part of the list, in px from the first letter. */
export interface View {
  top: number
  height: number
}

const cellCount = (buckets: ContactsBucket[]) => buckets.reduce((cells, { c }) => cells + c + 1, 0)
export const cellsAbove = (buckets: ContactsBucket[], letter: string) => cellCount(buckets.filter(({ l }) => letterRank(l) < letterRank(letter)))

/** The letter at a position in px. */
export const letterAt = (buckets: ContactsBucket[], top: number) =>
  buckets.findLast(({ l }) => cellsAbove(buckets, l) * CONTACT_VIRTUAL_CELL_HEIGHT <= Math.max(0, top))?.l ?? ''

/**
 * Returns the height of all cells above the rows. It follows from a heading among the rows, or from a row that is also
 * in `near`, whose spacer has the height `spacerHeight`. Otherwise the rows count as the first ones of their letter.
 */
export function placeRows(rows: ContactRenderRow[], buckets: ContactsBucket[], near: ContactRenderRow[] = [], spacerHeight = 0): number {
  const heading = rows.findIndex((row, at) => at > 0 && row.rowType === 'header')
  if (heading > 0)
    return (cellsAbove(buckets, rows[heading]!.letter) - heading) * CONTACT_VIRTUAL_CELL_HEIGHT
  const indexes = new Map(near.map((row, index) => [row.qv_stable_key, index]))
  const known = rows.findIndex(row => row.rowType === 'contact' && indexes.has(row.qv_stable_key))
  if (known >= 0)
    return spacerHeight + (indexes.get(rows[known]!.qv_stable_key)! - known) * CONTACT_VIRTUAL_CELL_HEIGHT
  return rows[0] ? cellsAbove(buckets, rows[0].letter) * CONTACT_VIRTUAL_CELL_HEIGHT : 0
}

/** The cells of the loaded rows, without a heading above the middle of a letter, which covers the cell of a friend. */
export function cellsOf({ rows, buckets, spacerHeight }: PlacedRows): CellRange {
  const from = spacerHeight / CONTACT_VIRTUAL_CELL_HEIGHT
  const isMisplaced = rows[0]?.rowType === 'header' && cellsAbove(buckets, rows[0].letter) !== from
  return { from: from + Number(isMisplaced), to: from + rows.length }
}

function cellsInView({ buckets }: PlacedRows, { top, height }: View): CellRange {
  const total = cellCount(buckets)
  return {
    from: Math.min(total, Math.floor(Math.max(0, top) / CONTACT_VIRTUAL_CELL_HEIGHT)),
    to: Math.min(total, Math.ceil(Math.max(0, top + height) / CONTACT_VIRTUAL_CELL_HEIGHT)),
  }
}

export function fillsView(placed: PlacedRows, view: View): boolean {
  const [loaded, visible] = [cellsOf(placed), cellsInView(placed, view)]
  return visible.from >= visible.to || (loaded.from <= visible.from && loaded.to >= visible.to)
}

/** The next cell to load: visible, or near the screen. */
export function missingCell(placed: PlacedRows, view: View): number | undefined {
  const [{ from, to }, visible] = [cellsOf(placed), cellsInView(placed, view)]
  if (visible.from < visible.to && (visible.to <= from || visible.from >= to))
    return visible.from
  if (visible.from < from)
    return from - 1
  const toEnd = contactDistanceToAfterEdge(view.top, to * CONTACT_VIRTUAL_CELL_HEIGHT, view.height)
  if (to < cellCount(placed.buckets) && (visible.to > to || toEnd <= CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX + 1))
    return to
  const toStart = view.top - from * CONTACT_VIRTUAL_CELL_HEIGHT
  return from > 0 && toStart <= CONTACT_VIRTUAL_EDGE_THRESHOLD_PX + 1 ? from - 1 : undefined
}

/**
 * The next request on the way to a cell. The directory loads only the pages next to its segment and the first page of
 * a letter, so this returns whichever is nearest. For a cell that isn't visible yet, only the visible letter is
 * considered, because the directory opens next time at the letter that was requested last.
 */
export function requestForCell(cell: number, { from, to }: CellRange, placed: PlacedRows, view: View): { edge: 'before' | 'after' } | { letter: string } {
  const { buckets } = placed
  const visible = cellsInView(placed, view)
  const letters = cell >= visible.from && cell < visible.to ? buckets.map(({ l }) => l) : [letterAt(buckets, view.top)]
  const starts = letters.map(letter => ({ letter, distance: Math.abs(cell - cellsAbove(buckets, letter)) }))
  const [nearest] = starts.sort((a, b) => a.distance - b.distance)
  const distance = cell < from ? from - 1 - cell : cell - to
  return !nearest || distance <= nearest.distance ? { edge: cell < from ? 'before' : 'after' } : { letter: nearest.letter }
}

/** Converts a scroll position to another revision: to the same friend, or else to the same distance from the letter. */
export function topInRevision(shown: PlacedRows, next: PlacedRows, top: number): number {
  if (top <= 0 || shown === next)
    return top
  const loaded = cellsOf(shown)
  const cell = Math.floor(top / CONTACT_VIRTUAL_CELL_HEIGHT)
  // After a jump, the loaded rows may be in another part of the list.
  const plan = cell >= loaded.from && cell < loaded.to && planContactDeferredTrim(shown.rows, next.rows, top, shown.spacerHeight)
  if (plan && plan.targetApplied)
    return next.spacerHeight + plan.targetLocalTop
  const letter = letterAt(shown.buckets, top)
  const within = top - cellsAbove(shown.buckets, letter) * CONTACT_VIRTUAL_CELL_HEIGHT
  const height = ((next.buckets.find(({ l }) => l === letter)?.c ?? 0) + 1) * CONTACT_VIRTUAL_CELL_HEIGHT
  return cellsAbove(next.buckets, letter) * CONTACT_VIRTUAL_CELL_HEIGHT + Math.min(within, height - CONTACT_VIRTUAL_CELL_HEIGHT)
}

import { letterRank } from '@/store/contactsDirectory/format'
import type { ContactRenderRow, ContactsBucket } from '@/store/contactsDirectory/contactsDirectory.dto'
import { CONTACT_VIRTUAL_CELL_HEIGHT, planContactDeferredTrim } from './rows'
import { CONTACT_VIRTUAL_EDGE_THRESHOLD_PX, CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX, contactDistanceToAfterEdge } from './viewport'

/*
 * Where rows stand in the whole list. It is as high as all friends and headings are, one cell each, so the few rows
 * that are there have their place from the start, and no others move them when they come or go.
 */

/** Some rows of one version of the list. */
export interface PlacedRows {
  revision: string
  buckets: ContactsBucket[]
  rows: ContactRenderRow[]
  /** px of the cells above them */
  spacerHeight: number
}

/** A part of the list, from one cell up to another. */
export interface Cells {
  from: number
  to: number
}

/** px */
export interface View {
  top: number
  height: number
}

const sum = (buckets: ContactsBucket[]) => buckets.reduce((cells, { c }) => cells + c + 1, 0)
export const cellsAbove = (buckets: ContactsBucket[], letter: string) => sum(buckets.filter(({ l }) => letterRank(l) < letterRank(letter)))

/** The letter that a line stands in. */
export const letterAt = (buckets: ContactsBucket[], top: number) =>
  buckets.findLast(({ l }) => cellsAbove(buckets, l) * CONTACT_VIRTUAL_CELL_HEIGHT <= Math.max(0, top))?.l ?? ''

/** `near`: rows whose place is known. */
export function placeRows(rows: ContactRenderRow[], buckets: ContactsBucket[], near: ContactRenderRow[] = [], spacerHeight = 0): number {
  const heading = rows.findIndex((row, at) => at > 0 && row.rowType === 'header')
  if (heading > 0)
    return (cellsAbove(buckets, rows[heading]!.letter) - heading) * CONTACT_VIRTUAL_CELL_HEIGHT
  const places = new Map(near.map((row, place) => [row.qv_stable_key, place]))
  const known = rows.findIndex(row => row.rowType === 'contact' && places.has(row.qv_stable_key))
  if (known >= 0)
    return spacerHeight + (places.get(rows[known]!.qv_stable_key)! - known) * CONTACT_VIRTUAL_CELL_HEIGHT
  return rows[0] ? cellsAbove(buckets, rows[0].letter) * CONTACT_VIRTUAL_CELL_HEIGHT : 0
}

/** The cells whose rows are there. A heading above the middle of a letter stands where a friend belongs. */
export function cellsOf({ rows, buckets, spacerHeight }: PlacedRows): Cells {
  const from = spacerHeight / CONTACT_VIRTUAL_CELL_HEIGHT
  const isMisplaced = rows[0]?.rowType === 'header' && cellsAbove(buckets, rows[0].letter) !== from
  return { from: from + Number(isMisplaced), to: from + rows.length }
}

function cellsInView({ buckets }: PlacedRows, { top, height }: View): Cells {
  const total = sum(buckets)
  return {
    from: Math.min(total, Math.floor(Math.max(0, top) / CONTACT_VIRTUAL_CELL_HEIGHT)),
    to: Math.min(total, Math.ceil(Math.max(0, top + height) / CONTACT_VIRTUAL_CELL_HEIGHT)),
  }
}

export function fillsView(placed: PlacedRows, view: View): boolean {
  const [there, seen] = [cellsOf(placed), cellsInView(placed, view)]
  return seen.from >= seen.to || (there.from <= seen.from && there.to >= seen.to)
}

/** The cell to bring next: in sight, or near enough to be soon. */
export function missingCell(placed: PlacedRows, view: View): number | undefined {
  const [{ from, to }, seen] = [cellsOf(placed), cellsInView(placed, view)]
  if (seen.from < seen.to && (seen.to <= from || seen.from >= to))
    return seen.from
  if (seen.from < from)
    return from - 1
  const toEnd = contactDistanceToAfterEdge(view.top, to * CONTACT_VIRTUAL_CELL_HEIGHT, view.height)
  if (to < sum(placed.buckets) && (seen.to > to || toEnd <= CONTACT_VIRTUAL_PREDICTIVE_AFTER_PX + 1))
    return to
  const toStart = view.top - from * CONTACT_VIRTUAL_CELL_HEIGHT
  return from > 0 && toStart <= CONTACT_VIRTUAL_EDGE_THRESHOLD_PX + 1 ? from - 1 : undefined
}

/**
 * Rows are only reached step by step: from those that came last, or from the first of a letter, whichever is nearest.
 * What isn't in sight yet is only reached from the letter that is, since the directory opens next time where it last was.
 */
export function wayToCell(cell: number, { from, to }: Cells, placed: PlacedRows, view: View): { edge: 'before' | 'after' } | { letter: string } {
  const { buckets } = placed
  const seen = cellsInView(placed, view)
  const letters = cell >= seen.from && cell < seen.to ? buckets.map(({ l }) => l) : [letterAt(buckets, view.top)]
  const starts = letters.map(letter => ({ letter, distance: Math.abs(cell - cellsAbove(buckets, letter)) }))
  const [nearest] = starts.sort((a, b) => a.distance - b.distance)
  const distance = cell < from ? from - 1 - cell : cell - to
  return !nearest || distance <= nearest.distance ? { edge: cell < from ? 'before' : 'after' } : { letter: nearest.letter }
}

/** Where the top of the screen belongs in another version: at the same friend, else as far into the same letter. */
export function topInVersion(shown: PlacedRows, next: PlacedRows, top: number): number {
  if (top <= 0 || shown === next)
    return top
  const there = cellsOf(shown)
  const cell = Math.floor(top / CONTACT_VIRTUAL_CELL_HEIGHT)
  // After a jump, the rows that are there may be elsewhere.
  const plan = cell >= there.from && cell < there.to && planContactDeferredTrim(shown.rows, next.rows, top, shown.spacerHeight)
  if (plan && plan.targetApplied)
    return next.spacerHeight + plan.targetLocalTop
  const letter = letterAt(shown.buckets, top)
  const within = top - cellsAbove(shown.buckets, letter) * CONTACT_VIRTUAL_CELL_HEIGHT
  const height = ((next.buckets.find(({ l }) => l === letter)?.c ?? 0) + 1) * CONTACT_VIRTUAL_CELL_HEIGHT
  return cellsAbove(next.buckets, letter) * CONTACT_VIRTUAL_CELL_HEIGHT + Math.min(within, height - CONTACT_VIRTUAL_CELL_HEIGHT)
}

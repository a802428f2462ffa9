import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { applyContactSegmentMutationInPlace, planContactBoundedAppendStage, planContactDeferredAppendMutation, planContactSegmentMutation } from './mutations'
import { cellsOf, fillsView, type PlacedRows, placeRows, type View } from './places'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, fitContactRowsToPatch, sliceContactSettledWindow } from './rows'
import { CONTACT_VIRTUAL_EDGE_THRESHOLD_PX } from './viewport'

/** rows above the screen that are never removed */
const RESERVE_ROWS = Math.ceil(CONTACT_VIRTUAL_EDGE_THRESHOLD_PX / CONTACT_VIRTUAL_CELL_HEIGHT)

/**
 * Adds rows to the loaded ones of the same revision. The directory provides only a few letters at a time, which may not
 * fill the screen. So rows that it no longer provides stay here as long as the limits allow.
 */
export function gatherRows(placed: PlacedRows, rows: ContactRenderRow[], view: View): PlacedRows {
  const at = (rows: ContactRenderRow[]): PlacedRows => ({ ...placed, rows, spacerHeight: placeRows(rows, placed.buckets, placed.rows, placed.spacerHeight) })
  const known = new Set(placed.rows.map(row => row.qv_stable_key))
  if (rows.every(row => known.has(row.qv_stable_key)))
    return placed
  const joined = joinRows(placed, addOverlap(placed, at(rows)), view)
  if (joined)
    return at(joined)
  // The new rows aren't adjacent to the loaded ones. They only replace those if the screen isn't filled.
  return placed.rows.length && fillsView(placed, view) ? placed : at(rows)
}

/** Adds a loaded row to new rows that are adjacent to the loaded ones, since they are only joined if they overlap. */
function addOverlap(placed: PlacedRows, { rows, ...place }: PlacedRows): ContactRenderRow[] {
  const [loaded, added] = [cellsOf(placed), cellsOf({ rows, ...place })]
  const { rows: old, spacerHeight } = placed
  if (old.length && added.from === loaded.to)
    return [old.at(-1)!, ...rows]
  return old.length && added.to === loaded.from ? [...rows, old[loaded.from - spacerHeight / CONTACT_VIRTUAL_CELL_HEIGHT]!] : rows
}

function joinRows({ rows: old, spacerHeight }: PlacedRows, rows: ContactRenderRow[], { top }: View): ContactRenderRow[] | undefined {
  const plan = planContactSegmentMutation(old, rows)
  if (plan.type === 'prepend') {
    const all = [...old]
    applyContactSegmentMutationInPlace(all, { ...plan, baseRows: old.slice(plan.dropBefore), dropAfter: 0 })
    const anchor = captureContactAnchor(old, top - spacerHeight)
    return fitContactRowsToPatch(sliceContactSettledWindow(all, anchor), anchor).rows
  }
  const append = plan.type === 'append' ? plan : planContactDeferredAppendMutation(old, rows)
  return append ? planContactBoundedAppendStage(old, append, { spacerHeight, scrollTop: top, reserveRows: RESERVE_ROWS })?.rows : undefined
}

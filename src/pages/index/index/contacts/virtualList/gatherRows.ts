import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { applyContactSegmentMutationInPlace, planContactBoundedAppendStage, planContactDeferredAppendMutation, planContactSegmentMutation } from './mutations'
import { cellsOf, fillsView, type PlacedRows, placeRows, type View } from './places'
import { captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, fitContactRowsToPatch, sliceContactSettledWindow } from './rows'
import { CONTACT_VIRTUAL_EDGE_THRESHOLD_PX } from './viewport'

/** rows above the screen that stay when others have to go */
const reserveRows = Math.ceil(CONTACT_VIRTUAL_EDGE_THRESHOLD_PX / CONTACT_VIRTUAL_CELL_HEIGHT)

/**
 * Adds rows to those of the same version that are there. The directory only hands out a few letters at a time, which
 * may be less than a screen: what it drops stays here for as long as there is room.
 */
export function gatherRows(placed: PlacedRows, rows: ContactRenderRow[], view: View): PlacedRows {
  const at = (rows: ContactRenderRow[]): PlacedRows => ({ ...placed, rows, spacerHeight: placeRows(rows, placed.buckets, placed.rows, placed.spacerHeight) })
  const known = new Set(placed.rows.map(row => row.qv_stable_key))
  if (rows.every(row => known.has(row.qv_stable_key)))
    return placed
  const joined = joinRows(placed, bridge(placed, at(rows)), view)
  if (joined)
    return at(joined)
  // A jump, or a way that begins elsewhere.
  return placed.rows.length && fillsView(placed, view) ? placed : at(rows)
}

/** Rows that only touch those that are there get one of them, so that they are seen to belong together. */
function bridge(placed: PlacedRows, { rows, ...place }: PlacedRows): ContactRenderRow[] {
  const [there, other] = [cellsOf(placed), cellsOf({ rows, ...place })]
  const { rows: old, spacerHeight } = placed
  if (old.length && other.from === there.to)
    return [old.at(-1)!, ...rows]
  return old.length && other.to === there.from ? [...rows, old[there.from - spacerHeight / CONTACT_VIRTUAL_CELL_HEIGHT]!] : rows
}

function joinRows({ rows: old, spacerHeight }: PlacedRows, rows: ContactRenderRow[], { top }: View): ContactRenderRow[] | undefined {
  const plan = planContactSegmentMutation(old, rows)
  if (plan.type === 'prepend') {
    const all = [...old]
    applyContactSegmentMutationInPlace(all, { ...plan, baseRows: old.slice(plan.dropBefore), dropAfter: 0 })
    const anchor = captureContactAnchor(old, top - spacerHeight)
    return fitContactRowsToPatch(sliceContactSettledWindow(all, anchor), anchor).rows
  }
  const onward = plan.type === 'append' ? plan : planContactDeferredAppendMutation(old, rows)
  return onward ? planContactBoundedAppendStage(old, onward, { spacerHeight, scrollTop: top, reserveRows })?.rows : undefined
}

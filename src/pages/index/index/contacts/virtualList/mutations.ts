import type { ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'
import { areUnique, captureContactAnchor, CONTACT_VIRTUAL_CELL_HEIGHT, CONTACT_VIRTUAL_MAX_ROWS, CONTACT_VIRTUAL_PATCH_MAX_BYTES, hasContactAnchor, restoreContactAnchorY, type RowLimits, sameContactRenderRow, virtualRowsBytes } from './rows'

/* Plans how the displayed rows change into others: which rows stay, and which are added or removed at either end. */

interface ContactMutation {
  type: 'reset' | 'noop' | 'append' | 'prepend'
  /** the old rows that stay */
  baseRows: ContactRenderRow[]
  /** headings that an "append" inserts before `baseRows` */
  prefixRows?: ContactRenderRow[]
  batchRows: ContactRenderRow[]
  /** number of old rows to remove before and after `baseRows` */
  dropBefore: number
  dropAfter: number
  deferredContinuation?: true
}

/** Rows that follow each other in both the old and the new rows. */
interface Run {
  /** index in the old rows */
  from: number
  /** index in the new rows */
  to: number
  length: number
}

/** Returns undefined if a row is duplicated or has changed: then all rows have to be replaced. */
function findRuns(oldRows: ContactRenderRow[], newRows: ContactRenderRow[]): Run[] | undefined {
  const indexes = new Map(oldRows.map((row, index) => [row.qv_stable_key, index]))
  const runs: Run[] = []
  let run: Run | undefined
  for (const [to, row] of newRows.entries()) {
    const from = indexes.get(row.qv_stable_key)
    if (from === undefined) {
      run = undefined
      continue
    }
    if (!sameContactRenderRow(oldRows[from], row))
      return undefined
    if (run && from === run.from + run.length)
      run.length++
    else
      runs.push(run = { from, to, length: 1 })
  }
  const isUnique = [oldRows, newRows].every(rows => areUnique(rows.map(row => row.qv_stable_key)))
  return isUnique ? runs : undefined
}

const areHeaders = (rows: ContactRenderRow[]) => rows.every(row => row.rowType === 'header')

export function planContactSegmentMutation(oldRows: ContactRenderRow[], newRows: ContactRenderRow[]): ContactMutation {
  if (!newRows.length)
    return { type: 'reset', baseRows: [], batchRows: [], dropBefore: oldRows.length, dropAfter: 0 }
  const runs = findRuns(oldRows, newRows) ?? []
  const longest = Math.max(...runs.map(({ length }) => length))
  const run = runs.find(({ length }) => length === longest)
  if (run) {
    const { from, to, length } = run
    const baseRows = oldRows.slice(from, from + length)
    const [before, after] = [newRows.slice(0, to), newRows.slice(to + length)]
    const dropAfter = oldRows.length - from - length
    if (length === oldRows.length && length === newRows.length)
      return { type: 'noop', baseRows, batchRows: [], dropBefore: 0, dropAfter: 0 }
    if (!dropAfter && areHeaders(before))
      return { type: 'append', baseRows, prefixRows: before, batchRows: after, dropBefore: from, dropAfter: 0 }
    if (!after.length && areHeaders(oldRows.slice(0, from)))
      return { type: 'prepend', baseRows, batchRows: before, dropBefore: from, dropAfter }
  }
  return { type: 'reset', baseRows: [], batchRows: [...newRows], dropBefore: 0, dropAfter: 0 }
}

/** Plans an append if the new rows continue the old ones, whatever has changed above. Otherwise returns null. */
export function planContactDeferredAppendMutation(oldRows: ContactRenderRow[], newRows: ContactRenderRow[]): ContactMutation | null {
  const runs = findRuns(oldRows, newRows) ?? []
  const run = runs.find(({ from, length }) => from + length === oldRows.length)
  // A later run would repeat rows that are already displayed.
  if (!run || run !== runs.at(-1))
    return null
  const { from, to, length } = run
  return { type: 'append', baseRows: oldRows.slice(from), prefixRows: newRows.slice(0, to), batchRows: newRows.slice(to + length), dropBefore: from, dropAfter: 0, deferredContinuation: true }
}

/** Returns false if the plan is for other rows. With `deferTrim`, an "append" doesn't remove rows at the top yet. */
export function applyContactSegmentMutationInPlace(rows: ContactRenderRow[], plan: ContactMutation, { deferTrim = false } = {}): boolean {
  const { type, baseRows, prefixRows = [], batchRows, dropBefore, dropAfter } = plan
  const isOfRows = dropBefore + baseRows.length + dropAfter === rows.length
    && baseRows.every((row, at) => row.qv_stable_key === rows[dropBefore + at]!.qv_stable_key)
  if ((type !== 'append' && type !== 'prepend') || !isOfRows)
    return false
  if (type === 'append' && deferTrim && dropBefore) {
    rows.push(...batchRows)
    return true
  }
  rows.splice(dropBefore + baseRows.length, dropAfter, ...type === 'append' ? batchRows : [])
  rows.splice(0, dropBefore, ...type === 'append' ? prefixRows : batchRows)
  return true
}

interface StageOptions extends RowLimits {
  cellHeight?: number
  /** px */
  spacerHeight?: number
  scrollTop?: number
  /** rows above the top of the screen that must not be removed */
  reserveRows?: number
}

/**
 * Adds rows at the end. Removes rows at the top only if the limits require it, and adds their height to the spacer.
 * Returns null if that isn't possible.
 */
export function planContactBoundedAppendStage(displayRows: ContactRenderRow[], plan: ContactMutation, options: StageOptions = {}) {
  const { cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT, spacerHeight = 0, scrollTop = 0, reserveRows = 0 } = options
  const maxRows = options.maxRows || CONTACT_VIRTUAL_MAX_ROWS
  const maxBytes = options.maxBytes || CONTACT_VIRTUAL_PATCH_MAX_BYTES
  const stage = [...displayRows]
  if (!displayRows.length || plan.type !== 'append' || !applyContactSegmentMutationInPlace(stage, plan, { deferTrim: true }))
    return null
  const contacts = stage.flatMap(row => row.rowType === 'contact' ? String(row.fuid || '') : [])
  if (!areUnique(stage.map(row => row.qv_stable_key)) || !areUnique(contacts))
    return null

  const localTop = Math.max(0, scrollTop - spacerHeight)
  let bytes = virtualRowsBytes(stage)
  if (stage.length <= maxRows && bytes <= maxBytes)
    return { rows: stage, bytes, droppedBefore: 0, anchor: null, currentLocalTop: localTop, targetLocalTop: localTop, placement: { spacerHeight, scrollTop: null } }

  const anchor = captureContactAnchor(displayRows, localTop, cellHeight)
  const droppable = stage.findIndex(row => row.qv_stable_key === anchor?.stableKey) - reserveRows
  let dropped = Math.max(0, stage.length - maxRows)
  if (!anchor || dropped > Math.max(0, droppable))
    return null
  let rows = stage.slice(dropped)
  while ((bytes = virtualRowsBytes(rows)) > maxBytes && dropped < droppable) {
    dropped += Math.min(16, droppable - dropped)
    rows = stage.slice(dropped)
  }
  if (bytes > maxBytes || !hasContactAnchor(rows, anchor))
    return null
  const placement = { spacerHeight: spacerHeight + dropped * cellHeight, scrollTop: null }
  return { rows, bytes, droppedBefore: dropped, anchor, currentLocalTop: localTop, targetLocalTop: restoreContactAnchorY(rows, anchor, cellHeight), placement }
}

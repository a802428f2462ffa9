import { byteLength } from '@/core/byteLength'
import type { ContactDisplayRow, ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'

/* The list is a column of cells of equal height. A spacer takes the place of all cells above the loaded rows. */

/** px of every row, headings included */
export const CONTACT_VIRTUAL_CELL_HEIGHT = 64
export const CONTACT_VIRTUAL_MAX_ROWS = 1504
export const CONTACT_VIRTUAL_PATCH_MAX_BYTES = 768 * 1024
/** recommended size of an update; not enforced here */
export const CONTACT_VIRTUAL_PATCH_TARGET_BYTES = 512 * 1024

export interface RowLimits {
  maxRows?: number
  maxBytes?: number
}

/** The row at the top of the screen, and how far it has been scrolled out, in px. */
interface ContactAnchor {
  stableKey: string
  offset: number
}

/** The height of the spacer above the rows, and the new scroll position; null keeps the current one. */
interface ContactPlacement {
  spacerHeight: number
  scrollTop: number | null
}

interface AnchoredReplacement {
  anchor: ContactAnchor
  /** px from the first row to the top of the screen, before and after */
  currentLocalTop: number
  targetLocalTop: number
  placement: ContactPlacement
}

const keysOf = (rows: ContactRenderRow[]) => rows.map(row => row.qv_stable_key)
export const areUnique = (keys: string[]) => keys.every(Boolean) && new Set(keys).size === keys.length

export const virtualRowsBytes = (value: unknown) => byteLength(JSON.stringify(value ?? null))

const comparedFields = ['qv_stable_key', 'rowType', 'fuid', 'letter', 'remark', 'avatar', 'is_fans', 'is_blocked', 'blocked_me'] as const

export function sameContactRenderRow(a?: ContactRenderRow, b?: ContactRenderRow): boolean {
  if (!a || !b || a === b)
    return a === b && Boolean(a)
  const [one, other] = [a, b] as ContactDisplayRow[]
  return comparedFields.every(field => one![field] === other![field])
    && one!.contact_status?.phone_allowed === other!.contact_status?.phone_allowed
    && one!.contact_status?.wechat_allowed === other!.contact_status?.wechat_allowed
}

/** Limits the rows to the size of one update. If possible, removes them at the end that is farther from the anchor. */
export function fitContactRowsToPatch(target: ContactRenderRow[], anchor: ContactAnchor | null, { maxRows, maxBytes }: RowLimits = {}) {
  const rowLimit = Math.min(CONTACT_VIRTUAL_MAX_ROWS, maxRows || CONTACT_VIRTUAL_MAX_ROWS)
  const byteLimit = Math.min(CONTACT_VIRTUAL_PATCH_MAX_BYTES, maxBytes || CONTACT_VIRTUAL_PATCH_MAX_BYTES)
  let [start, end] = [0, Math.min(target.length, rowLimit)]
  let bytes = virtualRowsBytes(target.slice(0, end))
  const sizes = bytes > byteLimit ? target.slice(0, end).map(virtualRowsBytes) : []
  const anchorIndex = anchor ? target.findIndex(row => row.qv_stable_key === anchor.stableKey) : -1
  while (bytes > byteLimit && end - start > 1) {
    const chunk = Math.min(16, end - start - 1)
    const isLate = anchorIndex - start >= chunk && anchorIndex < end && anchorIndex - start > (end - start) / 2
    const cut = isLate ? sizes.slice(start, start + chunk) : sizes.slice(end - chunk, end)
    if (isLate)
      start += chunk
    else
      end -= chunk
    bytes -= cut.reduce((sum, size) => sum + size + 1, 0)
  }
  if (bytes > byteLimit)
    return { rows: [], bytes: 2, trimmedStart: start, trimmedEnd: target.length - start, overflow: true, accepted: false, attemptedBytes: bytes }
  return { rows: target.slice(start, end), bytes, trimmedStart: start, trimmedEnd: target.length - end, overflow: false, accepted: true }
}

export type PatchFit = ReturnType<typeof fitContactRowsToPatch>

/** Uses the row below a heading instead of the heading, because a heading may move to another position. */
export function captureContactAnchor(rows: ContactRenderRow[], localTop: number, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT): ContactAnchor | null {
  const top = Math.max(0, localTop)
  let index = Math.min(rows.length - 1, Math.floor(top / cellHeight))
  if (rows[index]?.rowType === 'header' && rows[index + 1])
    index++
  const stableKey = rows[index]?.qv_stable_key
  return stableKey ? { stableKey, offset: top - index * cellHeight } : null
}

export const hasContactAnchor = (rows: ContactRenderRow[], anchor: ContactAnchor | null) =>
  Boolean(anchor?.stableKey) && rows.some(row => row.qv_stable_key === anchor?.stableKey)

export function restoreContactAnchorY(rows: ContactRenderRow[], anchor: ContactAnchor | null, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT): number {
  if (!anchor || !hasContactAnchor(rows, anchor))
    return 0
  const offset = Math.min(cellHeight - 1, Math.max(-cellHeight, anchor.offset))
  return Math.max(0, keysOf(rows).indexOf(anchor.stableKey) * cellHeight + offset)
}

/** Adjusts the spacer so that the anchor stays in place. If the spacer isn't high enough, scrolls instead. */
export function resolveContactAnchorSpacer(spacerHeight: number, currentLocalTop: number, targetLocalTop: number): ContactPlacement {
  const height = Math.max(0, spacerHeight) + Math.max(0, currentLocalTop) - Math.max(0, targetLocalTop)
  return height < 0 ? { spacerHeight: 0, scrollTop: Math.max(0, targetLocalTop) } : { spacerHeight: height, scrollTop: null }
}

/** Keeps the row at the top of the screen in place. Returns null if the new rows don't contain it. */
export function planContactAnchoredReplacement(oldRows: ContactRenderRow[], newRows: ContactRenderRow[], scrollTop: number, spacerHeight: number, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT): AnchoredReplacement | null {
  const currentLocalTop = Math.max(0, scrollTop - Math.max(0, spacerHeight))
  const anchor = captureContactAnchor(oldRows, currentLocalTop, cellHeight)
  const isOnce = (rows: ContactRenderRow[]) => rows.filter(row => row.qv_stable_key === anchor?.stableKey).length === 1
  if (!anchor || !isOnce(oldRows) || !isOnce(newRows))
    return null
  const targetLocalTop = restoreContactAnchorY(newRows, anchor, cellHeight)
  return { anchor, currentLocalTop, targetLocalTop, placement: resolveContactAnchorSpacer(spacerHeight, currentLocalTop, targetLocalTop) }
}

/** Returns up to `maxRows` rows around the anchor, a quarter of them above it. */
export function sliceContactSettledWindow(rows: ContactRenderRow[], anchor: ContactAnchor | null, maxRows = CONTACT_VIRTUAL_MAX_ROWS): ContactRenderRow[] {
  if (rows.length <= maxRows)
    return [...rows]
  if (!anchor)
    return rows.slice(-maxRows)
  const index = keysOf(rows).indexOf(anchor.stableKey)
  const start = Math.min(rows.length - maxRows, Math.max(0, index - Math.floor(maxRows / 4)))
  return index < 0 ? [] : rows.slice(start, start + maxRows)
}

/** Replaces the displayed rows, or only trims them if the target lacks the row at the top of the screen. */
export function planContactDeferredTrim(displayRows: ContactRenderRow[], targetRows: ContactRenderRow[], scrollTop: number, spacerHeight: number, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT, maxRows = CONTACT_VIRTUAL_MAX_ROWS) {
  const plan = (rows: ContactRenderRow[]) => planContactAnchoredReplacement(displayRows, rows, scrollTop, spacerHeight, cellHeight)
  const whole = plan(targetRows)
  if (whole)
    return { ...whole, rows: [...targetRows], targetApplied: true }
  const rows = sliceContactSettledWindow(displayRows, captureContactAnchor(displayRows, scrollTop - Math.max(0, spacerHeight), cellHeight), maxRows)
  const settled = plan(rows)
  return settled && { ...settled, rows, targetApplied: false }
}

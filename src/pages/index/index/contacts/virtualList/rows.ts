import { byteLength } from '@/core/byteLength'
import type { ContactDisplayRow, ContactRenderRow } from '@/store/contactsDirectory/contactsDirectory.dto'

/* The list is one column of equal cells, below a blank of the height of all cells that aren't there. */

/** px of every row, headings included */
export const CONTACT_VIRTUAL_CELL_HEIGHT = 64
export const CONTACT_VIRTUAL_MAX_ROWS = 1504
export const CONTACT_VIRTUAL_PATCH_MAX_BYTES = 768 * 1024
/** what a host should aim at */
export const CONTACT_VIRTUAL_PATCH_TARGET_BYTES = 512 * 1024

export interface RowLimits {
  maxRows?: number
  maxBytes?: number
}

/** Which row is at the top of the screen, and how far the top has moved into it (px). */
export interface ContactAnchor {
  stableKey: string
  offset: number
}

/** The blank above the rows; and where to scroll to, null to stay. */
export interface ContactPlacement {
  spacerHeight: number
  scrollTop: number | null
}

export interface AnchoredReplacement {
  anchor: ContactAnchor
  /** px from the first row to the top of the screen, before and after */
  currentLocalTop: number
  targetLocalTop: number
  placement: ContactPlacement
}

const keysOf = (rows: ContactRenderRow[]) => rows.map(row => row.qv_stable_key)
export const areUnique = (keys: string[]) => keys.every(Boolean) && new Set(keys).size === keys.length

export const virtualRowsBytes = (value: unknown) => byteLength(JSON.stringify(value ?? null))

const compared = ['qv_stable_key', 'rowType', 'fuid', 'letter', 'remark', 'avatar', 'is_fans', 'is_blocked', 'blocked_me'] as const

export function sameContactRenderRow(a?: ContactRenderRow, b?: ContactRenderRow): boolean {
  if (!a || !b || a === b)
    return a === b && Boolean(a)
  const [one, other] = [a, b] as ContactDisplayRow[]
  return compared.every(field => one![field] === other![field])
    && one!.contact_status?.phone_allowed === other!.contact_status?.phone_allowed
    && one!.contact_status?.wechat_allowed === other!.contact_status?.wechat_allowed
}

/** Cuts what is too much for one change of the list, if it can at the end away from the anchor. */
export function fitContactRowsToPatch(target: ContactRenderRow[], anchor: ContactAnchor | null, { maxRows, maxBytes }: RowLimits = {}) {
  const mostRows = Math.min(CONTACT_VIRTUAL_MAX_ROWS, maxRows || CONTACT_VIRTUAL_MAX_ROWS)
  const mostBytes = Math.min(CONTACT_VIRTUAL_PATCH_MAX_BYTES, maxBytes || CONTACT_VIRTUAL_PATCH_MAX_BYTES)
  let [start, end] = [0, Math.min(target.length, mostRows)]
  let bytes = virtualRowsBytes(target.slice(0, end))
  const sizes = bytes > mostBytes ? target.slice(0, end).map(virtualRowsBytes) : []
  const place = anchor ? target.findIndex(row => row.qv_stable_key === anchor.stableKey) : -1
  while (bytes > mostBytes && end - start > 1) {
    const chunk = Math.min(16, end - start - 1)
    const isLate = place - start >= chunk && place < end && place - start > (end - start) / 2
    const cut = isLate ? sizes.slice(start, start + chunk) : sizes.slice(end - chunk, end)
    if (isLate)
      start += chunk
    else
      end -= chunk
    bytes -= cut.reduce((sum, size) => sum + size + 1, 0)
  }
  if (bytes > mostBytes)
    return { rows: [], bytes: 2, trimmedStart: start, trimmedEnd: target.length - start, overflow: true, accepted: false, attemptedBytes: bytes }
  return { rows: target.slice(start, end), bytes, trimmedStart: start, trimmedEnd: target.length - end, overflow: false, accepted: true }
}

export type PatchFit = ReturnType<typeof fitContactRowsToPatch>

/** A heading gives way to the row below it: it may stand elsewhere later. */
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

/** The blank makes up for what moves, as long as it is high enough. */
export function resolveContactAnchorSpacer(spacerHeight: number, currentLocalTop: number, targetLocalTop: number): ContactPlacement {
  const height = Math.max(0, spacerHeight) + Math.max(0, currentLocalTop) - Math.max(0, targetLocalTop)
  return height < 0 ? { spacerHeight: 0, scrollTop: Math.max(0, targetLocalTop) } : { spacerHeight: height, scrollTop: null }
}

/** How the row at the top of the screen stays there while other rows take the place of these. Null when it isn't among them. */
export function planContactAnchoredReplacement(oldRows: ContactRenderRow[], newRows: ContactRenderRow[], scrollTop: number, spacerHeight: number, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT): AnchoredReplacement | null {
  const currentLocalTop = Math.max(0, scrollTop - Math.max(0, spacerHeight))
  const anchor = captureContactAnchor(oldRows, currentLocalTop, cellHeight)
  const isOnce = (rows: ContactRenderRow[]) => rows.filter(row => row.qv_stable_key === anchor?.stableKey).length === 1
  if (!anchor || !isOnce(oldRows) || !isOnce(newRows))
    return null
  const targetLocalTop = restoreContactAnchorY(newRows, anchor, cellHeight)
  return { anchor, currentLocalTop, targetLocalTop, placement: resolveContactAnchorSpacer(spacerHeight, currentLocalTop, targetLocalTop) }
}

/** As many rows as may show, a quarter of them above the anchor. */
export function sliceContactSettledWindow(rows: ContactRenderRow[], anchor: ContactAnchor | null, maxRows = CONTACT_VIRTUAL_MAX_ROWS): ContactRenderRow[] {
  if (rows.length <= maxRows)
    return [...rows]
  if (!anchor)
    return rows.slice(-maxRows)
  const place = keysOf(rows).indexOf(anchor.stableKey)
  const start = Math.min(rows.length - maxRows, Math.max(0, place - Math.floor(maxRows / 4)))
  return place < 0 ? [] : rows.slice(start, start + maxRows)
}

/** The rows that were asked for, or, without the one at the top of the screen among them, what shows now, cut to size. */
export function planContactDeferredTrim(displayRows: ContactRenderRow[], targetRows: ContactRenderRow[], scrollTop: number, spacerHeight: number, cellHeight = CONTACT_VIRTUAL_CELL_HEIGHT, maxRows = CONTACT_VIRTUAL_MAX_ROWS) {
  const plan = (rows: ContactRenderRow[]) => planContactAnchoredReplacement(displayRows, rows, scrollTop, spacerHeight, cellHeight)
  const whole = plan(targetRows)
  if (whole)
    return { ...whole, rows: [...targetRows], targetApplied: true }
  const rows = sliceContactSettledWindow(displayRows, captureContactAnchor(displayRows, scrollTop - Math.max(0, spacerHeight), cellHeight), maxRows)
  const settled = plan(rows)
  return settled && { ...settled, rows, targetApplied: false }
}

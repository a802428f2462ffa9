/*
 * Keeps one copy of the friend list per member in the cache. What is read back is checked field by
 * field, and anything unusable counts as nothing stored.
 */
import { fitsBytes } from '@/core/byteLength'
import { cachereadsync, cacheremove, cacheset } from '@/core/cache'
import { normalizeRows } from '@/shared/contactsCompact'
import { isRecord, toInteger } from '@/shared/values'
import type { ContactsState } from './syncState'

/** bytes; a larger list isn't stored and is loaded at each start */
const MAX_BYTES = 800 * 1024
/**
 * To be raised when the stored fields change; readSnapshot then ignores older copies.
 */
const FORMAT_VERSION = 1

const keyOf = (uid: number) => `ContactsSnapV1${uid}`

export function readSnapshot(uid: number): ContactsState | undefined {
  const stored = cachereadsync<unknown>(keyOf(uid))
  if (!isRecord(stored) || stored.v !== FORMAT_VERSION || !Array.isArray(stored.rows))
    return undefined
  const rows = normalizeRows(stored.rows)
  const ver = toInteger(stored.ver)
  // Changes can't be requested without rows and a version.
  if (!rows.length || ver <= 0)
    return undefined
  return { ver, digest: String(stored.digest ?? ''), snapAt: toInteger(stored.snapAt), total: toInteger(stored.total) || rows.length, rows }
}

export function writeSnapshot(uid: number, copy: ContactsState) {
  // A list with snapAt 0 is incomplete or outdated and isn't written.
  if (!copy.rows.length)
    dropSnapshot(uid)
  else if (copy.snapAt && fitsBytes(JSON.stringify(copy), MAX_BYTES))
    void cacheset(keyOf(uid), { v: FORMAT_VERSION, ...copy })
}

export function dropSnapshot(uid: number) {
  cacheremove(keyOf(uid))
}

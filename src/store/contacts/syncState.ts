import { type CompactContactRow, fuidsDigest, fuidsOf, mergeCompact, normalizeRows } from '@/shared/contactsCompact'
import type { ContactsSyncReply } from './contacts.dto'

/** ms after which the whole list is requested again, even if only changes were needed */
const SNAPSHOT_LIFETIME = 6 * 60 * 60_000

/** The friends as stored on the phone, with the data to request changes. */
export interface ContactsState {
  /** the server's version of the list, 0 for none */
  ver: number
  digest: string
  /** milliseconds; when the whole list was loaded, 0 when it is incomplete */
  snapAt: number
  total: number
  rows: CompactContactRow[]
  /** the server's list was too long for one reply */
  truncated?: boolean
}

export const emptyContacts = (): ContactsState => ({ ver: 0, digest: '', snapAt: 0, total: 0, rows: [] })

export function syncParams({ ver, digest, snapAt, rows }: ContactsState, now = Date.now()) {
  const isUsable = ver > 0 && rows.length > 0 && snapAt > 0 && now - snapAt <= SNAPSHOT_LIFETIME
  return isUsable ? { mode: 'delta', since: ver, digest } : { mode: 'snapshot' }
}

/** Applies a reply; undefined if it can't be used. `rows` stays the same array when nothing has changed. */
export function applyContactsSync(copy: ContactsState, reply: ContactsSyncReply, now = Date.now()): ContactsState | undefined {
  if (!reply.ok)
    return undefined
  const { ver, total } = reply

  if (reply.mode === 'delta') {
    if (!copy.rows.length)
      return undefined
    if (reply.unchanged)
      return { ...copy, ver, digest: reply.digest || copy.digest, total: total || copy.total }
    const { rows } = mergeCompact(copy.rows, reply.changed ?? [], reply.fuids ?? null)
    return { ...copy, ver, digest: reply.digest ?? fuidsDigest(fuidsOf(rows)), total: total || rows.length, rows }
  }

  if (!reply.rows)
    return undefined
  const rows = normalizeRows(reply.rows)
  const truncated = reply.truncated ?? false
  return { ver, digest: reply.digest ?? fuidsDigest(fuidsOf(rows)), snapAt: truncated ? 0 : now, total: total || rows.length, rows, truncated }
}

/*
 * Validates, merges and stores the list of global fans, so that a damaged or foreign record is
 * never shown. Snapshots, deltas and stored records take the same path: their rows are checked,
 * their sync state is read, and build joins both in rank order or gives nothing. For a reply,
 * nothing becomes a demand for a new snapshot; for a stored record, it becomes undefined and the
 * entry is removed. The storage functions report failure by their result instead of throwing.
 */
import { isRecord } from '@/shared/values'
import type { GlobalFansMode, GlobalFansRow, GlobalFansSyncState } from './globalFans.dto'
import { GLOBAL_FANS_MAX_ROWS, GLOBAL_FANS_PROTOCOL_VERSION } from './protocol'

export const GLOBAL_FANS_CACHE_VERSION = 1

/** The owner of a list: the installation's account, and the member. */
export interface GlobalFansIdentity {
  uniacid: number
  uid: number
}

/** The list as stored on the phone. */
export interface GlobalFansEnvelope extends GlobalFansIdentity, GlobalFansSyncState {
  cache_version: 1
  protocol_version: 1
  /** number of all fans, not only of the rows */
  count: number
  /** in the order of `rank_uids` */
  rows: GlobalFansRow[]
  /** ms */
  saved_at: number
}

/** The result of applying a reply. If it doesn't fit the stored list, a new snapshot is required. */
type GlobalFansOutcome = { snapshotRequired: false, envelope: GlobalFansEnvelope } | { snapshotRequired: true }

/** The part of the phone's storage that the cache uses. */
interface GlobalFansStorage {
  get?: (key: string) => unknown
  set?: (key: string, value: unknown) => void
  remove?: (key: string) => void
}

const snapshotNeeded = { snapshotRequired: true } as const

const isText = (value: unknown): value is string => typeof value === 'string'
const isFilled = (value: unknown): value is string => isText(value) && value !== ''
const isFlag = (value: unknown) => typeof value === 'boolean'
/**
 * Numbers in text form fail here, as do fractions, NaN and negative values; 0 passes.
 */
const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0
const isId = (value: unknown): value is number => isCount(value) && value > 0

/**
 * The Record type makes the compiler demand a rule for each field of a row. Fields without a rule
 * are ignored, so additional ones from a server don't invalidate a row.
 */
const rowRules: Record<keyof GlobalFansRow, (value: unknown) => boolean> = {
  uid: isId,
  userid: isText,
  nickname: isFilled,
  avatar: isText,
  fans_count: isCount,
  is_friend: isFlag,
  is_following: isFlag,
  remark: isText,
  label_id: isCount,
  label_name: isText,
  regtime: isText,
  last_online_at: isCount,
  row_etag: isFilled,
}

const isRow = (value: unknown): value is GlobalFansRow => isRecord(value) && Object.entries(rowRules).every(([name, holds]) => holds(value[name]))

const isShortList = (value: unknown): value is unknown[] => Array.isArray(value) && value.length <= GLOBAL_FANS_MAX_ROWS

/**
 * The Set drops repeated uids, so its size falls short if there are any: [1, 1] gives 1 against a
 * length of 2.
 */
const isUidList = (value: unknown): value is number[] => isShortList(value) && value.every(isId) && new Set(value).size === value.length

/**
 * Duplicate rows have to be refused here, since the maps by uid further down would silently merge
 * them.
 */
const isRowList = (value: unknown): value is GlobalFansRow[] => isShortList(value) && value.every(isRow) && isUidList(value.map(({ uid }) => uid))

/** Reads the sync state, without the other fields of the reply or the stored record. */
function readSyncState(value: Record<string, unknown>): GlobalFansSyncState | undefined {
  const { token, revision, rank_uids, row_etags, member_cursor: cursor, login_cursor_id } = value
  // The uids are unique, so an equal number of etags plus an etag for each uid means that neither
  // side has extras. The token may be empty, but the revision may not.
  const isWhole = isText(token) && isFilled(revision) && isUidList(rank_uids)
    && isRecord(row_etags) && Object.keys(row_etags).length === rank_uids.length && rank_uids.every(uid => isFilled(row_etags[uid]))
    && isRecord(cursor) && isCount(cursor.createtime) && isCount(cursor.uid) && isCount(login_cursor_id)
  if (isWhole)
    return { token, revision, rank_uids, row_etags: row_etags as Record<string, string>, member_cursor: { createtime: cursor.createtime as number, uid: cursor.uid as number }, login_cursor_id }
}

function readSync(value: unknown, mode: GlobalFansMode): GlobalFansSyncState | undefined {
  // The mode must be the one that was requested, so a snapshot that arrives in answer to a delta
  // request is refused.
  if (isRecord(value) && value.mode === mode && value.protocol_version === GLOBAL_FANS_PROTOCOL_VERSION && value.reset_required === false)
    return readSyncState(value)
}

/** The rows in rank order; undefined unless they match the sync state exactly. */
function inRank(rows: GlobalFansRow[], { rank_uids, row_etags }: GlobalFansSyncState): GlobalFansRow[] | undefined {
  const byUid = new Map(rows.map(row => [row.uid, row]))
  // A ranked uid without a row adds nothing, which leaves the result shorter than the rank.
  const ranked = rank_uids.flatMap(uid => byUid.get(uid) ?? [])
  // Both lengths are needed. Rows 1 and 2 with rank [2, 3] have equal lengths, but only row 2 is
  // found, so the result is undefined. The etags then reveal a row whose content is not the one
  // that the sync state describes.
  return rows.length === rank_uids.length && ranked.length === rows.length && ranked.every(({ uid, row_etag }) => row_etag === row_etags[uid]) ? ranked : undefined
}

interface Parts extends GlobalFansIdentity {
  count: unknown
  rows: GlobalFansRow[]
  syncState: GlobalFansSyncState | undefined
  saved_at: unknown
}

/**
 * The single place where an envelope is put together. The rows must already have passed isRowList;
 * the identity, the count and the match with the sync state are checked here.
 */
function build({ uniacid, uid, count, rows, syncState, saved_at }: Parts): GlobalFansEnvelope | undefined {
  const ranked = syncState && inRank(rows, syncState)
  if (!ranked || !isId(uniacid) || !isId(uid) || !isCount(count))
    return
  // A saved_at that is not a count becomes 0 instead of spoiling the list.
  return { cache_version: GLOBAL_FANS_CACHE_VERSION, protocol_version: GLOBAL_FANS_PROTOCOL_VERSION, uniacid, uid, count, rows: ranked, ...syncState, saved_at: isCount(saved_at) ? saved_at : 0 }
}

const outcome = (envelope: GlobalFansEnvelope | undefined): GlobalFansOutcome => envelope ? { snapshotRequired: false, envelope } : snapshotNeeded

/** The storage key of a member's list; empty if nobody is signed in. */
export const globalFansCacheKey = (uniacid: number, uid: number) => isId(uniacid) && isId(uid) ? `velmora_global_fans_v1_${uniacid}_${uid}` : ''

/**
 * The ids must be positive, so two signed-out identities with uid 0 don't match each other.
 */
export const globalFansIdentityMatches = (identity: unknown, other: unknown): boolean =>
  isRecord(identity) && isRecord(other) && isId(identity.uniacid) && isId(identity.uid) && identity.uniacid === other.uniacid && identity.uid === other.uid

export const globalFansEnvelopeMatchesIdentity = (envelope: unknown, uniacid: number, uid: number) => globalFansIdentityMatches(envelope, { uniacid, uid })

/**
 * A delta needs a token to start from. Without an envelope, or with an empty token, the whole list
 * is requested.
 */
export const globalFansSyncMode = (envelope: GlobalFansEnvelope | undefined, forceSnapshot?: boolean): GlobalFansMode =>
  !forceSnapshot && envelope?.token ? 'delta' : 'snapshot'

/** The stored list, or undefined if any part of it is invalid. */
export function normalizeGlobalFansEnvelope(stored: unknown, uniacid: number, uid: number): GlobalFansEnvelope | undefined {
  if (!isRecord(stored) || stored.cache_version !== GLOBAL_FANS_CACHE_VERSION || stored.protocol_version !== GLOBAL_FANS_PROTOCOL_VERSION)
    return
  const { count, rows, saved_at } = stored
  // The identity inside the record is compared too, so a record that lies under the wrong key is
  // not used.
  if (globalFansEnvelopeMatchesIdentity(stored, uniacid, uid) && isRowList(rows) && isCount(saved_at))
    return build({ uniacid, uid, count, rows, syncState: readSyncState(stored), saved_at })
}

/**
 * Needs no earlier list, so this is the way back whenever a delta can't be applied.
 */
export function normalizeGlobalFansSnapshot(reply: unknown, uniacid: number, uid: number, now = Date.now()): GlobalFansOutcome {
  if (!isRecord(reply) || !isRowList(reply.list))
    return snapshotNeeded
  return outcome(build({ uniacid, uid, count: reply.count, rows: reply.list, syncState: readSync(reply.sync, 'snapshot'), saved_at: now }))
}

/** Applies the changes of a delta to a copy of the list. */
export function reconcileGlobalFansDelta(envelope: unknown, reply: unknown, uniacid: number, uid: number, now = Date.now()): GlobalFansOutcome {
  // The current list is checked again before the merge, because a delta on a wrong base would give
  // a wrong list.
  const current = normalizeGlobalFansEnvelope(envelope, uniacid, uid)
  if (!current || !isRecord(reply) || !isRowList(reply.upserts) || !isUidList(reply.removed_uids))
    return snapshotNeeded
  const rows = new Map(current.rows.map(row => [row.uid, row]))
  const changed = new Set(reply.upserts.map(row => row.uid))
  // delete returns false for an unknown uid, so removing 9 from rows 1 and 2 requires a snapshot.
  // A uid that is both removed and changed is contradictory and has the same result. Only the
  // local Map is altered, so stopping midway does no harm to the envelope.
  if (!reply.removed_uids.every(gone => !changed.has(gone) && rows.delete(gone)))
    return snapshotNeeded
  // A changed row is replaced as a whole, and a new one lands at the end; build restores the order
  // afterwards.
  reply.upserts.forEach(row => rows.set(row.uid, row))
  // The sync state of a delta describes the complete list, not just the changes. A row that the
  // delta left out but whose etag has moved on is therefore noticed here.
  return outcome(build({ uniacid, uid, count: reply.count, rows: [...rows.values()], syncState: readSync(reply.sync, 'delta'), saved_at: now }))
}

/** Returns undefined if the storage fails, for example because it is full. */
function attempt<Result>(work: () => Result): Result | undefined {
  try {
    return work()
  }
  catch {
    return undefined
  }
}

export function removeGlobalFansCache(storage: GlobalFansStorage, uniacid: number, uid: number): boolean {
  const key = globalFansCacheKey(uniacid, uid)
  // A storage without this method throws inside attempt, which turns into false like any other
  // failure.
  return Boolean(key && attempt(() => {
    storage.remove!(key)
    return true
  }))
}

/** Reads the stored list, and removes it if it is invalid. */
export function readGlobalFansCache(storage: GlobalFansStorage, uniacid: number, uid: number): GlobalFansEnvelope | undefined {
  const key = globalFansCacheKey(uniacid, uid)
  const stored = key ? attempt(() => storage.get!(key)) : undefined
  const envelope = normalizeGlobalFansEnvelope(stored, uniacid, uid)
  // Undefined and null mean that there is no entry, so there is nothing to remove.
  if (!envelope && stored !== undefined && stored !== null)
    removeGlobalFansCache(storage, uniacid, uid)
  return envelope
}

export function writeGlobalFansCache(storage: GlobalFansStorage, envelope: GlobalFansEnvelope): boolean {
  const { uniacid, uid } = envelope
  // The same check as for reading, so what is written can be read again. It also ensures that the
  // ids give a key that is not empty.
  const whole = normalizeGlobalFansEnvelope(envelope, uniacid, uid)
  return Boolean(whole && attempt(() => {
    storage.set!(globalFansCacheKey(uniacid, uid), whole)
    return true
  }))
}
